import type { SessionRuntime } from "@/orvane/sdk/runtime/session-runtimes";
import { findSession } from "../../bots/bot-record";
import type { LiveThread } from "../../threads/live-threads";
import { showComputerStarting } from "./show-starting";

const SLOW_WAKE_NOTICE_MS = 1500;

/** Returns the thread's runtime once it is reachable, starting the computer if needed. */
export async function ensureRuntimeReady(live: LiveThread): Promise<SessionRuntime> {
  const { bot, threadId, handle } = live;
  // A running computer responds immediately, so delay the notice. It is still needed if the "running" status is stale.
  const isRunning = findSession(bot, threadId)?.status === "running";
  let settle: ((isAwake: boolean) => void) | undefined;
  const notice = setTimeout(
    () => {
      if (isRunning) console.info(`[orvane bots] ${bot.project.name}/${threadId}: the computer was asleep — waking it`);
      settle = showComputerStarting(bot, threadId);
    },
    isRunning ? SLOW_WAKE_NOTICE_MS : 0,
  );
  try {
    const runtime = await handle.ensureReady();
    live.opencodeSessionId = runtime.opencodeSessionId;
    settle?.(true);
    return runtime;
  } catch (error) {
    settle?.(false);
    throw error;
  } finally {
    clearTimeout(notice);
  }
}
