import { z } from "zod";
import { type BotRecord, botIdOf } from "../../bots/bot-record";
import { findBot } from "../../bots/registry";

const deliverySchema = z.object({ botId: z.string(), threadId: z.string() });

let deliveries: BroadcastChannel | undefined;

/** Subscribes to messages delivered by other tabs or windows on this device. Returns the unsubscribe function. */
export function onDeliveryElsewhere(listener: (bot: BotRecord, threadId: string) => void): () => void {
  const channel = new BroadcastChannel("orvanebot.deliveries");
  channel.onmessage = ({ data }) => {
    const delivery = deliverySchema.safeParse(data).data;
    const bot = delivery && findBot(delivery.botId);
    if (bot) listener(bot, delivery.threadId);
  };
  deliveries = channel;
  return () => {
    channel.close();
    deliveries = undefined;
  };
}

/** The time after which a tab that was only reloaded has resumed its own work. */
const RELOAD_MS = 5000;

/**
 * Calls `listener` after another tab has closed, so that this one can continue its work. Does nothing in browsers
 * without Web Locks, where several tabs might continue the same work.
 */
export function onOtherTabClosed(listener: () => void): void {
  if (!webLocks()) return;
  const channel = new BroadcastChannel("orvanebot.closed-tabs");
  channel.onmessage = () => setTimeout(listener, RELOAD_MS);
  addEventListener("pagehide", () => channel.postMessage(null));
}

export function broadcastDelivery(bot: BotRecord, threadId: string): void {
  deliveries?.postMessage({ botId: botIdOf(bot), threadId });
}

/** Holds a shared Web Lock until the send settles, so that other tabs know that this one is sending to the thread. */
export function holdSendLock(threadId: string, settled: Promise<unknown>): void {
  webLocks()?.request(lockName(threadId), { mode: "shared" }, () => settled);
}

/** Runs `work` under an exclusive lock, or skips it if any tab is sending to the thread. Returns whether it ran. */
export async function runUnlessAnyPageSends(threadId: string, work: () => void): Promise<boolean> {
  const runIfLocked = (lock: Lock | null) => {
    if (lock) work();
    return lock !== null;
  };
  const locked = webLocks()?.request(lockName(threadId), { ifAvailable: true }, runIfLocked);
  if (locked) return locked;
  work();
  return true;
}

function webLocks(): LockManager | undefined {
  return globalThis.navigator?.locks;
}

function lockName(threadId: string): string {
  return `orvanebot.send.${threadId}`;
}
