import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { BillingError, RequestTooLargeError, SdkApiError } from "../errors";

const text = z.string().optional().catch(undefined);

/** Validates an error response. The platform's services put the reason into different fields. */
const errorBodySchema = z.looseObject({
  message: text,
  error: text,
  reason: text,
  code: text,
  error_code: text,
  detail: z
    .union([z.string(), z.looseObject({ message: text, error_code: text })])
    .optional()
    .catch(undefined),
});

type ErrorBody = z.infer<typeof errorBodySchema>;

const DEADLINE = /^Request exceeded the \d+s server processing deadline$/;

/** Errors that callers handle by their code, in the format "<HTTP status> <code>". */
const EXPECTED = new Set(["501 feature_not_supported", "409 model_not_servable", "409 provision_in_flight"]);

export interface ResponseError {
  readonly error: Error;
  /** Whether the caller is expected to handle this error, which is then not reported to `onError`. */
  readonly isExpected: boolean;
}

export async function readResponseError(response: Response): Promise<ResponseError> {
  const body: unknown = await response.json().catch(ignored("the status then describes the error"));
  const errorBody: ErrorBody = errorBodySchema.safeParse(body).data ?? {};
  const message = messageOf(errorBody) ?? `HTTP ${response.status}: ${response.statusText}`;
  const isDeadline = response.status === 503 && (errorBody.code === "request_deadline" || DEADLINE.test(message));
  if (response.status === 403) dispatchAccountEvents(errorBody);
  if (response.status === 402) return { error: billingError(errorBody, message), isExpected: false };
  if (response.status === 431) return { error: new RequestTooLargeError(), isExpected: false };
  const error = new SdkApiError(message, {
    status: response.status,
    code: isDeadline ? "request_deadline" : (codeOf(errorBody) ?? String(response.status)),
    details: body,
    data: body ?? null,
    detail: errorBody.detail,
    response,
  });
  return { error, isExpected: isDeadline || EXPECTED.has(`${response.status} ${errorBody.code}`) };
}

function messageOf({ message, error, detail, reason }: ErrorBody): string | undefined {
  return message ?? (error || undefined) ?? (typeof detail === "string" ? detail : detail?.message) ?? reason;
}

function codeOf({ code, error_code, detail }: ErrorBody): string | undefined {
  return code ?? error_code ?? (typeof detail === "object" ? detail.error_code : undefined);
}

function billingError(errorBody: ErrorBody, message: string): BillingError {
  const detail = typeof errorBody.detail === "object" ? errorBody.detail : errorBody;
  return new BillingError({ ...detail, message: detail.message ?? message });
}

/** Dispatches global events for errors that concern the whole account. */
function dispatchAccountEvents({ code, error }: ErrorBody): void {
  if (code === "account_mfa_required") globalThis.dispatchEvent?.(new Event("zendrel:mfa-required"));
  if (code === "account_disabled" || error === "account_disabled") {
    globalThis.dispatchEvent?.(new Event("zendrel:account-disabled"));
  }
}
