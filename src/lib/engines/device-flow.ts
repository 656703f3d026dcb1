import { translate } from "@/lib/language/translate";
import { ApiError } from "@/lib/local-api/local-api";

/** The state of an engine sign-in that the user completes in the browser. */
export interface DeviceFlowState<Phase extends string = string> {
  readonly phase: Phase;
  readonly flowId: string | null;
  readonly authorizationUrl: string | null;
  readonly expiresAt: number | null;
  readonly message?: string;
}

/** The state of a sign-in that has no flow on the server. */
export function deviceFlowState<Phase extends string>(phase: Phase): DeviceFlowState<Phase> {
  const state = { phase, flowId: null, authorizationUrl: null, expiresAt: null };
  return phase === "failed" ? { ...state, message: translate("engineSetup.device.flowEnded") } : state;
}

/** Whether a request failed because the sign-in flow has ended, so that a retry would not help. */
export function isGoneError(error: unknown): boolean {
  return error instanceof ApiError && [401, 403, 404, 410].includes(error.status);
}
