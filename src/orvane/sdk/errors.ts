/** A request that the platform or a runtime rejected, or that got no response. */
export class SdkApiError extends Error {
  /** The platform's error code, or "TIMEOUT", "ABORTED", "NO_SESSION", or the HTTP status as a string. */
  readonly code?: string | undefined;
  readonly status?: number | undefined;
  /** The body of the error response. */
  readonly details?: unknown;
  readonly data?: unknown;
  readonly detail?: unknown;
  readonly response?: Response;
  readonly url?: string;
  readonly endpoint?: string;
  readonly timeout?: number;

  constructor(message: string, { name = "ApiError", stack, ...fields }: SdkApiErrorFields = {}) {
    super(message);
    this.name = name;
    if (stack) this.stack = stack;
    Object.assign(this, fields);
  }
}

export type SdkApiErrorFields = Partial<Omit<SdkApiError, "message" | "stack">> & {
  readonly stack?: string | undefined;
};

/** Thrown if the user is not signed in. */
export class AuthError extends SdkApiError {
  constructor(message = "Not authenticated") {
    super(message, { name: "AuthError", code: "NO_SESSION" });
  }
}

export interface BillingDetail {
  readonly message: string;
  readonly [field: string]: unknown;
}

/** Thrown if the account's credits or plan do not cover the request. */
export class BillingError extends Error {
  override readonly name = "BillingError";
  readonly status = 402;
  readonly detail: BillingDetail;

  constructor(detail: BillingDetail) {
    super(detail.message || "Billing Error: 402");
    this.detail = detail;
  }
}

export class RequestTooLargeError extends Error {
  override readonly name = "RequestTooLargeError";
  readonly status = 431;
  readonly detail = {
    message: "Request is too large to process",
    suggestion: "Try uploading files one at a time, or reduce the number of files attached to your message.",
  };

  constructor() {
    super("Request is too large to process");
  }
}

/** Thrown if the platform has permanently rejected starting the session. Do not retry. */
export class SessionStartError extends Error {
  override readonly name = "SessionStartError";
  readonly terminal = true;
  readonly status: number;
  readonly code: string | undefined;

  constructor(message: string, status: number, code: string | undefined) {
    super(message);
    this.status = status;
    this.code = code;
  }
}

/** Thrown if a runtime is needed but no runtime URL is known yet. */
export class RuntimeNotReadyError extends Error {
  override readonly name = "RuntimeNotReadyError";

  constructor() {
    super("[opencode-sdk] Server URL not ready — sandbox is still loading");
  }
}

/** Thrown if a synchronous member of a session handle is used before the session's runtime was resolved. */
export class SessionNotReadyError extends Error {
  override readonly name = "SessionNotReadyError";

  constructor(member: "runtime" | "previewUrl" | "proxyUrl") {
    super(
      "Session runtime not ready — call `await session.ensureReady()` (it drives `start()` to completion and resolves " +
        `this session's own sandbox runtime) before calling \`${member}\`.`,
    );
  }
}
