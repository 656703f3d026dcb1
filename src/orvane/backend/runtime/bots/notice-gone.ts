import { emitBotFrame } from "./announce";
import { type BotRecord, botIdOf, findSession } from "./bot-record";
import { refreshBots } from "./load-bots";
import { readActiveProjects, withLocalChanges } from "./projects";
import { reloadBotSessions } from "./thread-sessions";

/**
 * For a thread whose agent does not answer: it may have been deleted elsewhere, alone or with its bot, and then goes
 * here too. Fails when the platform cannot tell.
 */
export async function noticeIfGone(bot: BotRecord, threadId: string): Promise<void> {
  const projects = withLocalChanges(await readActiveProjects());
  if (!projects.some(({ project_id: id }) => id === botIdOf(bot))) {
    await refreshBots();
    return;
  }
  await reloadBotSessions(bot);
  if (!findSession(bot, threadId)) emitBotFrame(bot);
}
