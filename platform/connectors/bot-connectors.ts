/** The thread in which a bot calls a connector. */
export interface CallingThread {
  readonly projectId: string;
  readonly sessionId: string;
  /** The user who started the thread. */
  readonly ownerId: string;
}

export interface ConnectorCall {
  /** The connector's slug, such as "notion". */
  readonly connector: string;
  readonly action: string;
  readonly args: Readonly<Record<string, unknown>>;
}

export interface CallControl {
  /** Shows the user an approval request for this call. Resolves when it is allowed; rejects when it is denied. */
  allow(): Promise<void>;
  /** Aborts when the turn is stopped. */
  readonly signal: AbortSignal;
}

/**
 * Handles calls to one kind of connector. It is only called if the bot has access to the connector. Throws an error for
 * the user. The handler decides whether a call needs approval, and must afterwards check again everything that may have
 * changed.
 */
export type ConnectorHandler = (thread: CallingThread, call: ConnectorCall, control: CallControl) => Promise<unknown>;

/** The connectors that a bot can use in one thread. */
export interface BotConnectors {
  /** Runs one action and returns its result, which must be JSON. Throws an error for the user. */
  call(call: ConnectorCall, control: CallControl): Promise<unknown>;
  /** Returns the URL of the page on which the user connects an app, given by its slug. Throws if it is unknown. */
  connectionPage(app: string): string;
}

/** The slugs of the connectors that a bot may use. */
export type ConnectorGrant = "all" | "none" | readonly string[];

export function grantIncludes(grant: ConnectorGrant, slug: string): boolean {
  return grant === "all" || (grant !== "none" && grant.includes(slug));
}
