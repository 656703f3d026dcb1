import { backendUrl, configuration } from "../configuration";
import { SANDBOX_PORTS } from "../previews";

/** How to reach the agent runtime of a ready session. */
export interface SessionRuntime {
  /** The runtime's id for the conversation, which differs from the platform's session id. */
  readonly opencodeSessionId: string;
  /** The runtime's base URL without a trailing slash. */
  readonly runtimeUrl: string;
  readonly sandboxId: string;
}

const MAX_CACHED = 512;

/** An LRU cache shared by all session handles; the least recently used entry comes first. */
const cache = new Map<string, SessionRuntime>();

/** The runtime of the session that became ready most recently, used by calls that do not specify one. */
let current: SessionRuntime | undefined;

/** The URL of a sandbox's runtime. Runtimes are always reached through the platform's proxy. */
function sandboxRuntimeUrl(sandboxId: string): string {
  return `${backendUrl().replace(/\/+$/, "")}/p/${sandboxId}/${SANDBOX_PORTS.ZENDREL_MASTER}`;
}

export function cacheSessionRuntime(
  project: string,
  session: string,
  opencodeSessionId: string,
  sandboxId: string,
): SessionRuntime {
  const runtime = { opencodeSessionId, runtimeUrl: sandboxRuntimeUrl(sandboxId), sandboxId };
  const key = keyOf(project, session);
  cache.delete(key);
  cache.set(key, runtime);
  const oldest = cache.keys().next().value;
  if (cache.size > MAX_CACHED && oldest !== undefined) cache.delete(oldest);
  return runtime;
}

export function findSessionRuntime(project: string, session: string): SessionRuntime | undefined {
  const key = keyOf(project, session);
  const runtime = cache.get(key);
  if (!runtime) return undefined;
  cache.delete(key);
  cache.set(key, runtime);
  return runtime;
}

export function evictSessionRuntime(project: string, session: string): void {
  cache.delete(keyOf(project, session));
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
