/** What the client is told from outside. Every request reads it afresh. */
export interface ZendrelConfig {
  /** The platform's API, with its version path and without a slash at the end. */
  readonly backendUrl: string;
  /** Gives the bearer of the signed-in person, or nothing when nobody is signed in. */
  readonly getToken: () => Promise<string | null | undefined>;
  /** Names the kind of client to the platform. */
  readonly clientSource?: string;
  /** Takes the place of the browser's own `fetch`. */
  readonly fetch?: typeof fetch;
  /** Told of requests that failed, unless their caller handles failures quietly. */
  readonly onError?: (error: Error, context?: unknown) => void;
  /** The computer that is meant when no session has been readied yet; never used where billing is on. */
  readonly sandboxId?: string | null;
  readonly billingEnabled?: boolean;
  readonly getUserId?: () => Promise<string | null>;
  readonly featureFlags?: Readonly<Record<string, boolean>>;
  readonly onToast?: (level: string, text: string) => void;
  readonly onNotify?: (notice: unknown) => void;
}

let current: Partial<ZendrelConfig> = {};

/** Sets the given fields; those that are not named keep their value. */
export function configureZendrel(options: Partial<ZendrelConfig>): void {
  current = { ...current, ...options };
}

export function configuration(): Partial<ZendrelConfig> {
  return current;
}

export function backendUrl(): string {
  return current.backendUrl ?? "";
}

/** Sends a request in the configured way. */
export function send(url: string, request: RequestInit): Promise<Response> {
  return (current.fetch ?? fetch)(url, request);
}

/** Asks for the bearer until there is one, at most so many times. */
export async function readToken(attempts = 1, pauseMs = 0): Promise<string | undefined> {
  for (let left = attempts; ; left--) {
    const token = await current.getToken?.();
    if (token || left <= 1) return token || undefined;
    if (pauseMs > 0) await new Promise((resolve) => setTimeout(resolve, pauseMs));
  }
}

/** Adds the header that names this client, unless the caller has set it. */
export function nameClient(headers: Headers): void {
  const name = current.clientSource?.trim();
  if (name && !headers.has("x-zendrel-client")) headers.set("x-zendrel-client", name);
}
