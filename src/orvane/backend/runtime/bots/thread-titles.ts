import type { BotRecord } from "./bot-record";
import type { CloudSession } from "./platform-records";

/** What an agent calls a conversation before it knows what that is about. */
const NO_TITLE = /^new (?:session|agent)\b/i;

/** The titles that agents have announced, by thread. The platform's lists may come to know them later. */
const foundTitles = new Map<string, string>();

/** Remembers the title that an agent found for its thread, and answers whether the thread shows another one now. */
export function rememberCloudTitle(bot: BotRecord, threadId: string, title: string): boolean {
  const found = title.trim();
  if (!found || NO_TITLE.test(found)) return false;
  foundTitles.set(threadId, found);
  const before = bot.sessions;
  bot.sessions = withFoundTitles(before);
  return bot.sessions.some((session, index) => session !== before[index]);
}

/** The sessions with the titles found for them. A name that the person gave is never touched. */
export function withFoundTitles(sessions: readonly CloudSession[]): readonly CloudSession[] {
  return sessions.map((session) => {
    const found = foundTitles.get(session.session_id);
    return found && !session.custom_name && session.name !== found ? { ...session, name: found } : session;
  });
}
