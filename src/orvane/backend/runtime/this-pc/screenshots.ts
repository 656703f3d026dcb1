import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { decodeBase64 } from "@shared/values/base64";
import { z } from "zod";
import { type BotRecord, findSession } from "../bots/bot-record";
import { loadBotOfThread } from "../bots/load-bots";
import { findBotByThread } from "../bots/registry";
import { liveRecordFor } from "../threads/live-threads";
import { localComputerBridge } from "./local-computer";

const CACHE_SIZE = 80;
const FOLDER = "/workspace/.orvane/screens";
const NAME = /^screen-[\w.-]+\.jpg$/;

const deliverySchema = z.object({
  requestId: z.string(),
  image: z.string(),
  mime: z.string().catch("image/jpeg"),
  thread: z.string().catch(""),
});

/** The latest screenshots by file name, oldest first. */
const cache = new Map<string, Blob>();
let deliveries = 0;
let isInstalled = false;

/**
 * From now on, uploads the worker's screenshots to the cloud computers of the threads that requested them, where their
 * agents can read them.
 */
export function installScreenshotDelivery(): void {
  const bridge = localComputerBridge();
  if (!bridge || isInstalled) return;
  isInstalled = true;
  bridge.onDeliver(async (delivered) => {
    const delivery = deliverySchema.safeParse(delivered).data;
    if (!delivery) return;
    const { requestId } = delivery;
    const result = await storeScreenshot(delivery).then(
      (path) => ({ requestId, path }),
      (error) => ({ requestId, error: reasonOf(error) }),
    );
    await bridge.delivered(result).catch((error) => console.warn("[orvane computer] screenshot not answered:", error));
  });
}

/** Stores a screenshot on the thread's cloud computer and returns its path there. */
async function storeScreenshot({ image, mime, thread }: z.infer<typeof deliverySchema>): Promise<string> {
  const bot = thread
    ? await loadBotOfThread(thread).catch(ignored("the bot is told that its thread is unknown"))
    : undefined;
  if (!bot) {
    throw new Error(
      thread
        ? `no running thread with id "${thread}" on this device`
        : 'the request named no thread — pass "thread" (the exact thread id) in the call',
    );
  }
  try {
    const picture = new Blob([decodeBase64(image)], { type: mime });
    deliveries += 1;
    const name = `screen-${Date.now()}-${deliveries}.jpg`;
    const { files } = liveRecordFor(bot, thread).handle;
    await files.mkdir(FOLDER).catch(ignored("it usually exists, and the upload reports a missing folder"));
    await files.upload(picture, FOLDER, name);
    cacheScreenshot(name, picture);
    return `${FOLDER}/${name}`;
  } catch (error) {
    console.warn("[orvane computer] screenshot upload failed:", error);
    throw error;
  }
}

/**
 * Finds a screenshot by its file name. If it is not cached, reads it from the thread's cloud computer, which must be
 * running.
 */
export async function findScreenshot(name: string, threadId: string): Promise<Blob | undefined> {
  const known = cache.get(name);
  if (known) return known;
  const bot = findBotByThread(threadId);
  if (!bot || !NAME.test(name) || !isThreadRunning(bot, threadId)) return undefined;
  try {
    const { filesWithoutWaking } = liveRecordFor(bot, threadId).handle;
    const picture = await filesWithoutWaking.readBlob(`${FOLDER}/${name}`);
    return cacheScreenshot(
      name,
      picture.type.startsWith("image/") ? picture : new Blob([picture], { type: "image/jpeg" }),
    );
  } catch (error) {
    console.warn(`[orvane computer] screenshot ${name} from the box failed:`, reasonOf(error));
    return undefined;
  }
}

function isThreadRunning(bot: BotRecord, threadId: string): boolean {
  return findSession(bot, threadId)?.status === "running" || bot.busy.has(threadId);
}

function cacheScreenshot(name: string, picture: Blob): Blob {
  cache.set(name, picture);
  const [oldest] = cache.keys();
  if (cache.size > CACHE_SIZE && oldest !== undefined) cache.delete(oldest);
  return picture;
}
