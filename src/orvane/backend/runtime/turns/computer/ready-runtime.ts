import type { SessionRuntime } from "@/orvane/sdk/runtime/session-runtimes";
import { findSession } from "../../bots/bot-record";
import type { LiveThread } from "../../threads/live-threads";
import { showComputerStarting } from "./show-starting";

const SLOW_WAKE_NOTICE_MS = 1500;

/** Answers where the thread's agent can be reached, and starts its computer for that when nobody has yet. */
export async function ensureRuntimeReady(live: LiveThread): Promise<SessionRuntime> {
  const { bot, threadId, handle } = live;
  // A computer that runs answers at once. The platform may also believe that one runs that has fallen asleep.
  const isRunning = findSession(bot, threadId)?.status === "running";
  let settle: ((isAwake: boolean) => void) | undefined;
  const notice = setTimeout(
    () => {
      settle = showComputerStarting(bot, threadId);
    },
    isRunning ? SLOW_WAKE_NOTICE_MS : 0,
  );
  try {
    const runtime = await handle.ensureReady();
    live.opencodeSessionId = runtime.opencodeSessionId;
    settle?.(true);
    return runtime;
  } catch (problem) {
    settle?.(false);
    throw problem;
  } finally {
    clearTimeout(notice);
  }
}
