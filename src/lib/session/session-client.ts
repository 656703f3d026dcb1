import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { z } from "zod";
import { nativePhonePlatform } from "@/lib/bridge/bridge";
import { isEmailAddress } from "./email-address";
import type { SignInResult } from "./identity";

/** The result of `/api/auth/session`. */
export type AuthSession =
  | {
      readonly kind: "session";
      readonly id: string;
      readonly label: string;
      readonly scopes: readonly string[];
      readonly expiresAt: number;
    }
  | { readonly kind: "loopback" }
  | { readonly kind: "unauthenticated"; readonly error: string }
  | { readonly kind: "unreachable"; readonly error: string };

const sessionSchema = z.object({
  kind: z.literal("session"),
  id: z.string(),
  label: z.string().catch(""),
  scopes: z
    .array(z.unknown())
    .catch([])
    .transform((scopes) => scopes.filter((scope) => typeof scope === "string")),
  expiresAt: z.number().catch(0),
});

export async function fetchAuthSession(fetchFn: typeof fetch = fetch): Promise<AuthSession> {
  let response: Response;
  try {
    response = await fetchFn("/api/auth/session", { credentials: "same-origin" });
  } catch (failure) {
    return { kind: "unreachable", error: reasonOf(failure) };
  }
  const body: unknown = await response.json().catch(ignored("the HTTP status is sufficient", {}));
  if (response.status === 401 || response.status === 403) {
    return { kind: "unauthenticated", error: errorTextIn(body) ?? String(response.status) };
  }
  if (!response.ok) return { kind: "unreachable", error: `${response.status} ${response.statusText}` };
  return sessionSchema.safeParse(body).data ?? { kind: "loopback" };
}

/** Posts a sign-in step to the local API. Never throws: a network error is returned as a failed result. */
async function postAuthJson(path: string, body: object, fetchFn: typeof fetch = fetch): Promise<SignInResult> {
  let response: Response;
  try {
    response = await fetchFn(path, {
      method: "POST",
      headers: { "content-type": "application/json" },
      credentials: "same-origin",
      body: JSON.stringify(body),
    });
  } catch (failure) {
    return { ok: false, error: `could not reach the server (${reasonOf(failure)})` };
  }
  if (response.ok) return { ok: true };
  const payload: unknown = await response.json().catch(ignored("the HTTP status is sufficient", {}));
  return { ok: false, error: errorTextIn(payload) ?? `${response.status} ${response.statusText}` };
}

export function requestDevicePairing(
  { code, label, attemptId = newClientId() }: { code: string; label: string; attemptId?: string },
  fetchFn?: typeof fetch,
): Promise<SignInResult> {
  return postAuthJson("/api/auth/pair", { code, label, cookie: true, attemptId }, fetchFn);
}

export function startEmailSignIn(email: string, fetchFn?: typeof fetch): Promise<SignInResult> {
  return postAuthJson("/api/auth/email/start", { email }, fetchFn);
}

export function signUpByEmail(email: string, acceptedTerms: boolean, fetchFn?: typeof fetch): Promise<SignInResult> {
  return postAuthJson("/api/auth/email/signup", { email, acceptedTerms }, fetchFn);
}

export function verifyEmailCode(
  step: { email: string; code: string; label: string },
  fetchFn?: typeof fetch,
): Promise<SignInResult> {
  return postAuthJson("/api/auth/email/verify", step, fetchFn);
}

export function signInWithPassword(
  step: { email: string; password: string; label: string },
  fetchFn?: typeof fetch,
): Promise<SignInResult> {
  return postAuthJson("/api/auth/password", step, fetchFn);
}

/** Reads the access token that a pairing link has in its URL fragment, and removes the fragment. */
export function takeHashCode(): string | undefined {
  const code = /[#&]code=([^&]*)/.exec(location.hash)?.[1];
  if (code === undefined) return undefined;
  history.replaceState(history.state, "", location.pathname + location.search);
  try {
    return decodeURIComponent(code);
  } catch {
    return code;
  }
}

/** Reads and removes the URL's `email` parameter. Returns undefined if it is not an e-mail address. */
export function takeEmailParam(): string | undefined {
  const url = new URL(location.href);
  const email = url.searchParams.get("email")?.trim().toLowerCase();
  if (!email) return undefined;
  url.searchParams.delete("email");
  history.replaceState(history.state, "", url.pathname + url.search + url.hash);
  return isEmailAddress(email) ? email : undefined;
}

const BROWSERS = { Edg: "Edge", OPR: "Opera", Chrome: "Chrome", Firefox: "Firefox", Safari: "Safari" };
const SYSTEMS = {
  iPhone: "iPhone",
  iPad: "iPad",
  Android: "Android",
  "Mac OS X": "Mac",
  Windows: "Windows",
  Linux: "Linux",
};

/** A device name that the user will recognise, such as "Firefox on Linux". */
export function describeThisDevice(agent = navigator.userAgent, phone = nativePhonePlatform()): string {
  if (phone === "android") return "Orvane on Android";
  if (phone === "ios") return agent.includes("iPhone") ? "Orvane on iPhone" : "Orvane on iPad";
  const browser = Object.entries(BROWSERS).find(([mark]) => agent.includes(`${mark}/`))?.[1] ?? "Browser";
  const system = Object.entries(SYSTEMS).find(([mark]) => agent.includes(mark))?.[1];
  return system ? `${browser} on ${system}` : browser;
}

export function newClientId(): string {
  if (typeof crypto.randomUUID === "function") return crypto.randomUUID();
  const random = Array.from({ length: 12 }, () => Math.floor(Math.random() * 36).toString(36)).join("");
  return `${Date.now().toString(36)}-${random}`;
}

/** Filters out transport-level errors and bare status codes, which mean nothing to the user. */
export function visibleAuthError(reason: string | undefined): string | undefined {
  const isMeaningless = /through a proxy|loopback host required|cross-origin request|^40[13]$/i.test(reason ?? "");
  return reason && !isMeaningless ? reason : undefined;
}

function errorTextIn(body: unknown): string | undefined {
  return z.object({ error: z.string() }).safeParse(body).data?.error;
}
