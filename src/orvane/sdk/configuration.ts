/** The SDK's settings. They are read again for every request. */
export interface ZendrelConfig {
  /** Base URL of the platform's API, including the version path, without a trailing slash. */
  readonly backendUrl: string;
  /** Returns the user's bearer token, or nothing when signed out. */
  readonly getToken: () => Promise<string | null | undefined>;
  /** Sent as the `x-zendrel-client` header. */
  readonly clientSource?: string;
  /** Used instead of the global `fetch`. */
  readonly fetch?: typeof fetch;
  /** Called for failed requests, unless they set `showErrors: false`. */
  readonly onError?: (error: Error, context?: unknown) => void;
  /** The id of the sandbox to use before any session is ready. Ignored if billing is enabled. */
  readonly sandboxId?: string | null;
  readonly billingEnabled?: boolean;
  readonly getUserId?: () => Promise<string | null>;
  readonly featureFlags?: Readonly<Record<string, boolean>>;
  readonly onToast?: (level: string, text: string) => void;
  readonly onNotify?: (notice: unknown) => void;
}

let current: Partial<ZendrelConfig> = {};

/** Merges `options` into the current configuration. */
export function configureZendrel(options: Partial<ZendrelConfig>): void {
  current = { ...current, ...options };
}

export function configuration(): Partial<ZendrelConfig> {
  return current;
}

export function backendUrl(): string {
  return current.backendUrl ?? "";
}

/** Calls the configured `fetch`, or the global one. */
export function configuredFetch(url: string, request: RequestInit): Promise<Response> {
  return (current.fetch ?? fetch)(url, request);
}

/** Reads the bearer token, trying up to `attempts` times while there is none. */
export async function readToken(attempts = 1, pauseMs = 0): Promise<string | undefined> {
  for (let left = attempts; ; left--) {
    const token = await current.getToken?.();
    if (token || left <= 1) return token || undefined;
    if (pauseMs > 0) await new Promise((resolve) => setTimeout(resolve, pauseMs));
  }
}

/** Adds the `x-zendrel-client` header, unless the caller has set it. */
export function addClientHeader(headers: Headers): void {
  const name = current.clientSource?.trim();
  if (name && !headers.has("x-zendrel-client")) headers.set("x-zendrel-client", name);
}
