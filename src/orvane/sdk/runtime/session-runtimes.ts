import { backendUrl, configuration } from "../configuration";
import { SANDBOX_PORTS } from "../previews";

/** How to reach the agent runtime of a ready session. */
export interface SessionRuntime {
  /** The runtime's id for the conversation, which differs from the platform's session id. */
  readonly opencodeSessionId: string;
  /** Without a trailing slash. */
  readonly runtimeUrl: string;
  readonly sandboxId: string;
}

const MOST_KEPT = 512;

/** An LRU cache shared by all session handles; the least recently used entry comes first. */
const known = new Map<string, SessionRuntime>();

/** The runtime of the session that became ready most recently, used by calls that do not specify one. */
let current: SessionRuntime | undefined;

/** Runtimes are always reached through the platform's proxy. */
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
