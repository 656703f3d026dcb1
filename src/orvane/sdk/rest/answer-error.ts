import { z } from "zod";
import { BillingError, RequestTooLargeError, SdkApiError } from "../errors";

const text = z.string().optional().catch(undefined);

/** The fields in which the platform's various error bodies give their reason. */
const refusalSchema = z.looseObject({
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

type Refusal = z.infer<typeof refusalSchema>;

const DEADLINE = /^Request exceeded the \d+s server processing deadline$/;

/** Errors that callers expect and handle by their code, as "status code". */
const EXPECTED = new Set(["501 feature_not_supported", "409 model_not_servable", "409 provision_in_flight"]);

export interface AnswerError {
  readonly error: Error;
  /** The caller handles this error, so it is not reported to `onError`. */
  readonly isExpected: boolean;
}

export async function errorOfAnswer(response: Response): Promise<AnswerError> {
  const body: unknown = await response.json().catch(() => undefined);
  const refusal: Refusal = refusalSchema.safeParse(body).data ?? {};
  const message = messageOf(refusal) ?? `HTTP ${response.status}: ${response.statusText}`;
  const isDeadline = response.status === 503 && (refusal.code === "request_deadline" || DEADLINE.test(message));
  if (response.status === 403) announce(refusal);
  if (response.status === 402) return { error: billingError(refusal, message), isExpected: false };
  if (response.status === 431) return { error: new RequestTooLargeError(), isExpected: false };
  const error = new SdkApiError(message, {
    status: response.status,
    code: isDeadline ? "request_deadline" : (codeOf(refusal) ?? String(response.status)),
    details: body,
    data: body ?? null,
    detail: refusal.detail,
    response,
  });
  return { error, isExpected: isDeadline || EXPECTED.has(`${response.status} ${refusal.code}`) };
}

function messageOf({ message, error, detail, reason }: Refusal): string | undefined {
  return message ?? (error || undefined) ?? (typeof detail === "string" ? detail : detail?.message) ?? reason;
}

function codeOf({ code, error_code, detail }: Refusal): string | undefined {
  return code ?? error_code ?? (typeof detail === "object" ? detail.error_code : undefined);
}

function billingError(refusal: Refusal, message: string): BillingError {
  const detail = typeof refusal.detail === "object" ? refusal.detail : refusal;
  return new BillingError({ ...detail, message: detail.message ?? message });
}

/** Dispatches global events for errors that concern the whole account. */
function announce({ code, error }: Refusal): void {
  if (code === "account_mfa_required") globalThis.dispatchEvent?.(new Event("zendrel:mfa-required"));
  if (code === "account_disabled" || error === "account_disabled") {
    globalThis.dispatchEvent?.(new Event("zendrel:account-disabled"));
  }
}
