import { emitBotFrame } from "./announce";
import { type BotRecord, findSession } from "./bot-record";
import type { CloudSession } from "./platform-records";
import { findBotByThread } from "./registry";
import { reloadBotSessions } from "./thread-sessions";

const POLLS = 15;
const POLL_EVERY_MS = 3000;

const polled = new Set<string>();

/** Looks for the title of a new thread until the platform has found one. Answers at once. */
export function pollThreadTitle(bot: BotRecord, threadId: string): void {
  const session = findSession(bot, threadId);
  if (!session || isTitled(session) || polled.has(threadId)) return;
  polled.add(threadId);
  lookForTitle(bot, threadId).finally(() => polled.delete(threadId));
}

async function lookForTitle(bot: BotRecord, threadId: string): Promise<void> {
  for (let poll = 0; poll < POLLS; poll++) {
    await new Promise((resolve) => setTimeout(resolve, POLL_EVERY_MS));
    if (!findBotByThread(threadId)) return;
    await reloadBotSessions(bot).catch(() => {});
    const session = findSession(bot, threadId);
    if (!session) return;
    if (isTitled(session)) return emitBotFrame(bot);
  }
}

function isTitled({ name, custom_name }: CloudSession): boolean {
  return Boolean(name || custom_name);
}
