import type { SessionHandle } from "@/orvane/sdk/session/session-handle";
import { HttpError } from "../../../router/responses";
import type { BotRecord } from "../../bots/bot-record";
import { liveRecordFor } from "../../threads/live-threads";
import { retryLiveStreamNow } from "../live-stream";
import { threadComputerState } from "./computer-state";
import { retryWhileComputerWakes } from "./retry-while-waking";
import { readComputerStatus, wakeThreadComputer } from "./wake-computer";

export class ComputerAsleepError extends HttpError {
  constructor(message = "The computer is asleep. Wake it and try again.") {
    super(message, 409);
  }
}

export interface WakeOptions {
  readonly mayWake?: boolean;
}

/** The wake options of a route's URL: a request wakes a sleeping computer unless the query has `wake=0`. */
export function wakeOptionsOf({ searchParams }: URL): WakeOptions {
  return { mayWake: searchParams.get("wake") !== "0" };
}

/**
 * Sends a request to a thread's computer, retrying while it wakes. The computer is woken only before the first attempt,
 * and only with `mayWake`, so a stop during the request fails the request instead of being undone.
 */
export async function requestComputer<Result>(
  bot: BotRecord,
  threadId: string,
  request: (handle: SessionHandle) => Promise<Result>,
  { mayWake = true }: WakeOptions = {},
): Promise<Result> {
  const wasRunning = threadComputerState(bot, threadId) === "running";
  const stage = mayWake ? await startForRequest(bot, threadId) : undefined;
  if (stage === "ready" && !wasRunning) retryLiveStreamNow(threadId);
  let mayBeStopped = stage !== "ready" && !wasRunning;
  return retryWhileComputerWakes(async () => {
    if (mayBeStopped && (await readComputerStatus(bot, threadId)) === "stopped") throw new ComputerAsleepError();
    mayBeStopped = true;
    return request(liveRecordFor(bot, threadId).handle);
  });
}

/**
 * Wakes the computer. If the start fails, tries once more, and then throws instead of retrying the request in vain
 * until its deadline. Does not try again if the start failed because the user stopped the computer.
 */
async function startForRequest(bot: BotRecord, threadId: string): Promise<string | undefined> {
  const stage = await wakeThreadComputer(bot, threadId);
  if (stage !== "failed") return stage;
  if ((await readComputerStatus(bot, threadId)) === "stopped") throw new ComputerAsleepError();
  const secondStage = await wakeThreadComputer(bot, threadId);
  if (secondStage === "failed") throw new HttpError("The computer did not start. Try again in a moment.", 503);
  return secondStage;
}
