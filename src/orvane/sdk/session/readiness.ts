import { pause } from "../abortable";
import { SdkApiError } from "../errors";
import {
  cacheSessionRuntime,
  findSessionRuntime,
  type SessionRuntime,
  setCurrentRuntime,
} from "../runtime/session-runtimes";
import { startSession } from "./start-session";

const READY_TIMEOUT_MS = 180_000;
const START_STEP_MS = 30_000;
const START_PAUSE_MS = 1000;

/** The session starts in progress, by session, so that concurrent callers share one. */
const pending = new Map<string, Promise<SessionRuntime>>();

/** Returns a session's runtime, starting the session first unless the runtime is cached. */
export function ensureSessionReady(
  project: string,
  session: string,
  readyTimeoutMs = READY_TIMEOUT_MS,
): Promise<SessionRuntime> {
  const known = findSessionRuntime(project, session);
  if (known) return Promise.resolve(known);
  const key = `${project}\n${session}`;
  const joined = pending.get(key);
  if (joined) return joined;
  const started = startUntilReady(project, session, Date.now() + readyTimeoutMs).finally(() => pending.delete(key));
  pending.set(key, started);
  return started;
}

async function startUntilReady(project: string, session: string, deadline: number): Promise<SessionRuntime> {
  const timeLeft = () => Math.max(0, deadline - Date.now());
  const pollStart = () => startSession(project, session, Math.min(START_STEP_MS, timeLeft()));
  let start = await pollStart();
  while (timeLeft() > 0 && (!start || (start.retriable && ["provisioning", "starting"].includes(start.stage)))) {
    await pause(Math.min(START_PAUSE_MS, timeLeft()));
    start = await pollStart();
  }
  if (start?.stage !== "ready" || !start.sandbox || !start.opencode_session_id) {
    throw unavailableError(`Session runtime not ready (stage: ${start?.stage ?? "unknown"})`);
  }
  const sandboxId = start.sandbox.external_id;
  if (!sandboxId) throw unavailableError("Session sandbox has no external_id — cannot resolve its runtime URL");
  const runtime = cacheSessionRuntime(project, session, start.opencode_session_id, sandboxId);
  setCurrentRuntime(runtime);
  return runtime;
}

function unavailableError(message: string): SdkApiError {
  return new SdkApiError(message, { code: "RUNTIME_UNAVAILABLE" });
}
