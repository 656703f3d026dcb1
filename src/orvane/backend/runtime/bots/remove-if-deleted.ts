import { emitBotFrame } from "./bot-events";
import { type BotRecord, botIdOf, findSession } from "./bot-record";
import { refreshBots } from "./load-bots";
import { readActiveProjects, withLocalChanges } from "./projects";
import { reloadBotSessions } from "./thread-sessions";

/**
 * Removes a thread or its bot locally if it was deleted on another device. Call it when a thread's agent is
 * unreachable. Throws if the platform is unreachable too.
 */
export async function removeIfDeleted(bot: BotRecord, threadId: string): Promise<void> {
  const projects = withLocalChanges(await readActiveProjects());
  if (!projects.some(({ project_id: id }) => id === botIdOf(bot))) {
    await refreshBots();
    return;
  }
  await reloadBotSessions(bot);
  if (!findSession(bot, threadId)) emitBotFrame(bot);
}
