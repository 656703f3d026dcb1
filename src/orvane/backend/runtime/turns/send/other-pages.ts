import { z } from "zod";
import { type BotRecord, botIdOf } from "../../bots/bot-record";
import { findBot } from "../../bots/registry";

const deliverySchema = z.object({ botId: z.string(), threadId: z.string() });

let deliveries: BroadcastChannel | undefined;

/** Calls back when another page of this device has brought a message to a thread's agent, until the answer is called. */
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

export function tellOfDelivery(bot: BotRecord, threadId: string): void {
  deliveries?.postMessage({ botId: botIdOf(bot), threadId });
}

/** Lets the other pages of this device know that this one is sending something to the thread. */
export function tellOtherPages(threadId: string, isThrough: Promise<void>): void {
  locks()?.request(lockName(threadId), { mode: "shared" }, () => isThrough);
}

/** Does the work, unless any page is sending something to the thread. None begins to before it is done. */
export async function unlessAnyPageSends(threadId: string, work: () => void): Promise<void> {
  await (locks()?.request(lockName(threadId), { ifAvailable: true }, (lock) => lock && work()) ?? work());
}

function locks(): LockManager | undefined {
  return globalThis.navigator?.locks;
}

function lockName(threadId: string): string {
  return `orvanebot.send.${threadId}`;
}
