import { emitBotFrame } from "./bot-events";
import { type BotRecord, botIdOf, findSession } from "./bot-record";
import { refreshBots } from "./load-bots";
import { readActiveProjects, withLocalChanges } from "./projects";
import { reloadBotSessions } from "./thread-sessions";

/**
 * Call when a thread's agent is unreachable: removes the thread, or its bot, if it was deleted on another device.
 * Throws if the platform is unreachable too.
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
