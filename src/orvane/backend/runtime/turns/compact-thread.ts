import { HttpError } from "../../router/responses";
import type { BotRecord } from "../bots/bot-record";
import { runtimeModelRef } from "../display-text/model-names";
import { threadModel } from "../preferences/thread-preferences";
import { scheduleLiveRefresh } from "./history-sync";
import { openLiveThread } from "./live-stream";

/** Makes the runtime replace the thread's context with a summary. The visible transcript does not change. */
export async function compactThread(bot: BotRecord, threadId: string): Promise<void> {
  if (bot.busy.has(threadId)) throw new HttpError("Wait for the current turn to finish, then compact", 409);
  const live = await openLiveThread(bot, threadId);
  const { opencodeSessionId: sessionID, handle } = live;
  if (!sessionID) throw new HttpError("This thread's computer is not running yet", 409);
  const model = threadModel(bot, threadId);
  const { error } = await handle.runtime.summarize({ sessionID, ...(model && runtimeModelRef(model)) });
  if (error) throw new HttpError(`Could not compact this thread: ${error.message}`, 502);
  scheduleLiveRefresh(live);
}
