import { z } from "zod";
import { APP_CONFIG } from "@/lib/settings/app-config";

/** Who is signed in. Replaced whole, never changed. */
export interface Identity {
  /** "pat" for a personal access token or a service account's, "hosted" for a session of the sign-in service. */
  readonly kind: "pat" | "hosted";
  readonly userId: string;
  readonly email: string;
  /** The first is the current one. */
  readonly accounts: readonly PlatformAccount[];
  /** The project that a token is bound to. */
  readonly projectId: string | undefined;
}

export interface PlatformAccount {
  readonly account_id: string;
  readonly name: string;
  readonly role: string;
}

/** The platform could not be asked, which says nothing about the credential. */
export class OrvaneUnreachable extends Error {
  override readonly name = "OrvaneUnreachable";

  constructor(detail: string) {
    super(`Orvane is unreachable right now (${detail}). Check your connection and try again.`);
  }
}

const ANSWER_LASTS_MS = 15_000;

const answerSchema = z.object({
  user_id: z.string(),
  email: z.string().catch(""),
  accounts: z
    .array(z.object({ account_id: z.string(), name: z.string().catch(""), role: z.string().catch("") }))
    .catch([]),
  token_context: z
    .object({ auth_type: z.string().optional().catch(undefined), project_id: z.string().optional().catch(undefined) })
    .catch({}),
});

/** Asks the platform whose credential this is. Nobody's: nothing. Fails with `OrvaneUnreachable` when it cannot tell. */
export async function whoAmI(token: string): Promise<Identity | undefined> {
  const response = await fetch(`${APP_CONFIG.backendUrl}/accounts/me`, {
    headers: { authorization: `Bearer ${token}` },
    signal: AbortSignal.timeout(ANSWER_LASTS_MS),
  }).catch((problem: unknown) => {
    throw new OrvaneUnreachable(causeOf(problem));
  });
  if (response.status === 401 || response.status === 403) return undefined;
  if (!response.ok) throw new OrvaneUnreachable(`HTTP ${response.status}`);
  const answer = answerSchema.safeParse(await response.json().catch(() => undefined));
  if (!answer.success) throw new OrvaneUnreachable("the network answered with something other than Orvane");
  const { user_id: userId, email, accounts, token_context: context } = answer.data;
  const isToken = context.auth_type === "pat" || context.auth_type === "service_account";
  return { kind: isToken ? "pat" : "hosted", userId, email, accounts, projectId: context.project_id };
}

function causeOf(problem: unknown): string {
  if (problem instanceof DOMException && problem.name === "TimeoutError") return "no answer in 15 seconds";
  return (problem instanceof Error && problem.message) || "network error";
}
