import { ignored } from "@shared/errors/ignored";
import { emitBotFrame } from "./bot-events";
import { type BotRecord, findSession } from "./bot-record";
import type { CloudSession } from "./platform-records";
import { findBotByThread } from "./registry";
import { reloadBotSessions } from "./thread-sessions";

const POLLS = 15;
const POLL_EVERY_MS = 3000;

const polled = new Set<string>();

/** Polls in the background until the platform has generated a title for a new thread. */
export function pollThreadTitle(bot: BotRecord, threadId: string): void {
  const session = findSession(bot, threadId);
  if (!session || isTitled(session) || polled.has(threadId)) return;
  polled.add(threadId);
  pollUntilTitled(bot, threadId).finally(() => polled.delete(threadId));
}

async function pollUntilTitled(bot: BotRecord, threadId: string): Promise<void> {
  for (let poll = 0; poll < POLLS; poll++) {
    await new Promise((resolve) => setTimeout(resolve, POLL_EVERY_MS));
    if (!findBotByThread(threadId)) return;
    await reloadBotSessions(bot).catch(ignored("the next poll tries again"));
    const session = findSession(bot, threadId);
    if (!session) return;
    if (isTitled(session)) return emitBotFrame(bot);
  }
}

function isTitled({ name, custom_name }: CloudSession): boolean {
  return Boolean(name || custom_name);
}
