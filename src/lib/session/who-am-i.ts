import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { APP_CONFIG } from "@/lib/settings/app-config";

/** The signed-in user. The record is immutable and replaced as a whole. */
export interface Identity {
  /** "pat" for a personal access token or service account token; "hosted" for a session of the sign-in service. */
  readonly kind: "pat" | "hosted";
  readonly userId: string;
  readonly email: string;
  /** The user's platform accounts, with the current one first. */
  readonly accounts: readonly PlatformAccount[];
  /** The id of the project that a token is restricted to. */
  readonly projectId: string | undefined;
}

export interface PlatformAccount {
  readonly account_id: string;
  readonly name: string;
  readonly role: string;
}

/** Thrown if the platform could not be reached. The credential may still be valid. */
class OrvaneUnreachable extends Error {
  override readonly name = "OrvaneUnreachable";

  constructor(detail: string) {
    super(`Orvane is unreachable right now (${detail}). Check your connection and try again.`);
  }
}

const REQUEST_TIMEOUT_MS = 15_000;

const responseSchema = z.object({
  user_id: z.string(),
  email: z.string().catch(""),
  accounts: z
    .array(z.object({ account_id: z.string(), name: z.string().catch(""), role: z.string().catch("") }))
    .catch([]),
  token_context: z
    .object({ auth_type: z.string().optional().catch(undefined), project_id: z.string().optional().catch(undefined) })
    .catch({}),
});

/**
 * Resolves a token to its identity, or to undefined if it is rejected. Throws `OrvaneUnreachable` on any other failure.
 */
export async function whoAmI(token: string): Promise<Identity | undefined> {
  const response = await fetch(`${APP_CONFIG.backendUrl}/accounts/me`, {
    headers: { authorization: `Bearer ${token}` },
    signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
  }).catch((error: unknown) => {
    throw new OrvaneUnreachable(networkErrorCause(error));
  });
  if (response.status === 401 || response.status === 403) return undefined;
  if (!response.ok) throw new OrvaneUnreachable(`HTTP ${response.status}`);
  const parsed = responseSchema.safeParse(
    await response.json().catch(ignored("an unreadable response is rejected below")),
  );
  if (!parsed.success) throw new OrvaneUnreachable("the network answered with something other than Orvane");
  const { user_id: userId, email, accounts, token_context: context } = parsed.data;
  const isToken = context.auth_type === "pat" || context.auth_type === "service_account";
  return { kind: isToken ? "pat" : "hosted", userId, email, accounts, projectId: context.project_id };
}

function networkErrorCause(error: unknown): string {
  if (error instanceof DOMException && error.name === "TimeoutError") return "no answer in 15 seconds";
  return (error instanceof Error && error.message) || "network error";
}
