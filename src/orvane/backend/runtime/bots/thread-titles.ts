import type { BotRecord } from "./bot-record";
import type { CloudSession } from "./platform-records";

/** Matches the placeholder titles that an agent uses before it has generated a real one. */
const NO_TITLE = /^new (?:session|agent)\b/i;

/** Titles reported by agents, by thread id. The platform's session lists may lag behind them. */
const foundTitles = new Map<string, string>();

/** Records the title that the agent generated for a thread. Returns whether the displayed title changed. */
export function rememberCloudTitle(bot: BotRecord, threadId: string, title: string): boolean {
  const found = title.trim();
  if (!found || NO_TITLE.test(found)) return false;
  foundTitles.set(threadId, found);
  const before = bot.sessions;
  bot.sessions = withAgentTitles(before);
  return bot.sessions.some((session, index) => session !== before[index]);
}

/** Applies the agents' titles to the sessions, except to those that the user has renamed. */
export function withAgentTitles(sessions: readonly CloudSession[]): readonly CloudSession[] {
  return sessions.map((session) => {
    const found = foundTitles.get(session.session_id);
    return found && !session.custom_name && session.name !== found ? { ...session, name: found } : session;
  });
}
