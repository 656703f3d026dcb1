import { backendUrl, configuration } from "../configuration";
import { SANDBOX_PORTS } from "../previews";

/** Where the agent of a session that is ready can be reached. */
export interface SessionRuntime {
  /** The runtime's own id of the conversation, which is not the platform's id of the session. */
  readonly opencodeSessionId: string;
  /** The base address of the runtime, without a slash at the end. */
  readonly runtimeUrl: string;
  readonly sandboxId: string;
}

const MOST_KEPT = 512;

/** Shared by all handles; the one used longest ago is first, and the first to go. */
const known = new Map<string, SessionRuntime>();

/** Of the session that was readied last: it serves calls that name no runtime. */
let current: SessionRuntime | undefined;

/** A runtime is always reached through the platform. */
export function sandboxRuntimeUrl(sandboxId: string): string {
  return `${backendUrl().replace(/\/+$/, "")}/p/${sandboxId}/${SANDBOX_PORTS.ZENDREL_MASTER}`;
}

export function rememberSessionRuntime(
  project: string,
  session: string,
  opencodeSessionId: string,
  sandboxId: string,
): SessionRuntime {
  const runtime = { opencodeSessionId, runtimeUrl: sandboxRuntimeUrl(sandboxId), sandboxId };
  const key = keyOf(project, session);
  known.delete(key);
  known.set(key, runtime);
  const oldest = known.keys().next().value;
  if (known.size > MOST_KEPT && oldest !== undefined) known.delete(oldest);
  return runtime;
}

export function findSessionRuntime(project: string, session: string): SessionRuntime | undefined {
  const key = keyOf(project, session);
  const runtime = known.get(key);
  if (!runtime) return undefined;
  known.delete(key);
  known.set(key, runtime);
  return runtime;
}

export function forgetSessionRuntime(project: string, session: string): void {
  known.delete(keyOf(project, session));
}

export function setCurrentRuntime(runtime: SessionRuntime): void {
  current = runtime;
}

export function currentRuntimeUrl(): string | undefined {
  if (current) return current.runtimeUrl;
  const { sandboxId, billingEnabled } = configuration();
  return sandboxId && !billingEnabled ? sandboxRuntimeUrl(sandboxId) : undefined;
}

function keyOf(project: string, session: string): string {
  return `${project}::${session}`;
}
