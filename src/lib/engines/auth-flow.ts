import { translate } from "@/lib/language/translate";
import { ApiError } from "@/lib/local-api/local-api";

/** A sign-in to an engine. The user signs in on the provider's page while the server waits for the result. */
export interface EngineAuthFlow {
  readonly phase: "waiting" | "succeeded" | "cancelled" | "expired" | "failed";
  readonly flowId: string | null;
  /** The page on which the user signs in. Validate it before it is shown or opened. */
  readonly authorizationUrl: string | null;
  /** The one-time code to type on that page; device-code sign-in only. */
  readonly userCode?: string;
  /** When the sign-in expires, as an ISO 8601 time. */
  readonly expiresAt: string | null;
  /** Why the sign-in failed. */
  readonly message?: string;
}

/** The initial state of a sign-in that has no flow on the server yet. */
export function deviceFlowState(phase: EngineAuthFlow["phase"]): EngineAuthFlow {
  const state = { phase, flowId: null, authorizationUrl: null, expiresAt: null };
  return phase === "failed" ? { ...state, message: translate("engineSetup.device.flowEnded") } : state;
}

/** Whether a request failed because the sign-in flow has ended, so that a retry would not help. */
export function isGoneError(error: unknown): boolean {
  return error instanceof ApiError && [401, 403, 404, 410].includes(error.status);
}
