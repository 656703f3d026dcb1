import { ignored } from "@shared/errors/ignored";
import type { BotRecord } from "../bots/bot-record";
import { liveRecordFor } from "../threads/live-threads";

const FOLDER = "/workspace/.orvane";

/** The path of the script that describes a screenshot to an agent. */
export const SEE_SCRIPT_PATH = `${FOLDER}/see.py`;

/** The ids of threads whose cloud computer has the script. */
const installed = new Set<string>();

/** Installs the script on a thread's cloud computer, once. Never rejects: the next message retries it. */
export async function installSeeScript(bot: BotRecord, threadId: string): Promise<void> {
  if (installed.has(threadId)) return;
  try {
    const { default: source } = await import("./see.py?raw");
    const { files } = liveRecordFor(bot, threadId).handle;
    await files.mkdir(FOLDER).catch(ignored("it usually exists, and writing reports a missing folder"));
    await files.upload(new Blob([source], { type: "text/x-python" }), FOLDER, "see.py");
    installed.add(threadId);
  } catch (error) {
    console.warn("[orvane computer] see helper not installed:", error);
  }
}
