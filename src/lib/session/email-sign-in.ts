import { z } from "zod";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { hasHostedSession, sendEmailCode, signInByPassword, verifyEmailCode } from "./hosted-sign-in";
import { adoptHostedSession, type SignInResult } from "./identity";

/** The sign-in flow that the platform allows for an e-mail address; "unknown" if the check fails. */
export type EmailFlow = "signin" | "signup" | "closed" | "sso" | "unknown";

const CHECK_TIMEOUT_MS = 6000;
const CLOSED = "New accounts are closed right now.";
const NO_SESSION = "Signed in, but no session was returned";

const checkSchema = z.object({
  mode: z.enum(["signin", "signup", "closed", "sso"]).optional().catch(undefined),
  allowed: z.boolean().optional().catch(undefined),
});

export async function checkEmailFlow(email: string, fetchFn: typeof fetch = fetch): Promise<EmailFlow> {
  try {
    const response = await fetchFn(`${APP_CONFIG.backendUrl}/access/check-email`, {
      method: "POST",
      headers: { "content-type": "application/json" },
      body: JSON.stringify({ email }),
      signal: AbortSignal.timeout(CHECK_TIMEOUT_MS),
    });
    if (!response.ok) return "unknown";
    const { mode, allowed } = checkSchema.parse(await response.json());
    return mode ?? (allowed === false ? "closed" : "unknown");
  } catch {
    return "unknown";
  }
}

/** E-mails a sign-in code to an existing user. */
export async function startEmailCode(email: string): Promise<SignInResult> {
  try {
    await sendEmailCode(email);
    return { ok: true };
  } catch (failure) {
    const isUnknown = /signups? not allowed|not allowed for otp|user not found|no user/i.test(failureTextOf(failure));
    const noAccount = `No Orvane account for ${email}. Sign up at ${APP_CONFIG.webUrl} first.`;
    return failedResult(isUnknown ? noAccount : authErrorText(failure, "Could not send the code"));
  }
}

/** E-mails a code that creates an account, or signs in if the account exists. */
export async function startSignUp(email: string, fetchFn: typeof fetch = fetch): Promise<SignInResult> {
  switch (await checkEmailFlow(email, fetchFn)) {
    case "closed":
      return failedResult(CLOSED);
    case "sso":
      return failedResult("Your organization signs in with single sign-on, which this app does not offer yet.");
    case "signin":
      return startEmailCode(email);
    case "signup":
    case "unknown":
      return sendSignUpCode(email, new Date());
  }
}

/**
 * The e-mail address and code that the service accepted although a later step of the sign-in failed. A code works only
 * once, so a retry must not send it again.
 */
let accepted = "";

export async function finishEmailSignIn(email: string, typedCode: string): Promise<SignInResult> {
  const code = typedCode.replace(/\s/g, "");
  const attempt = `${email} ${code}`;
  try {
    const isAccepted = attempt === accepted && (await hasHostedSession());
    if (!isAccepted && !(await verifyEmailCode(email, code))) return failedResult(NO_SESSION);
    const result = await adoptHostedSession();
    accepted = result.ok ? "" : attempt;
    return result;
  } catch (failure) {
    return failedResult(authErrorText(failure, "That code did not work"));
  }
}

export async function finishPasswordSignIn(email: string, password: string): Promise<SignInResult> {
  try {
    const session = await signInByPassword(email, password);
    return session ? await adoptHostedSession() : failedResult(NO_SESSION);
  } catch (failure) {
    return failedResult(passwordErrorText(failure));
  }
}

async function sendSignUpCode(email: string, now: Date): Promise<SignInResult> {
  try {
    await sendEmailCode(email, { terms_accepted_at: now.toISOString(), signup_source: "orvane-ios" });
    return { ok: true };
  } catch (failure) {
    if (/signups? not allowed/i.test(failureTextOf(failure))) return failedResult(CLOSED);
    return failedResult(authErrorText(failure, "Could not send the code"));
  }
}

function passwordErrorText(failure: unknown): string {
  const text = failureTextOf(failure);
  if (/invalid login credentials/i.test(text)) return "That email and password did not match an account";
  if (/email not confirmed/i.test(text)) return "Confirm your email address before signing in";
  if (/password[^.]*(not set|disabled|unsupported)/i.test(text)) {
    return "That account has no password. Sign in with an emailed code instead.";
  }
  return authErrorText(failure, "Could not sign in");
}

function authErrorText(failure: unknown, fallback: string): string {
  return failureTextOf(failure).trim() || fallback;
}

function failureTextOf(failure: unknown): string {
  return failure instanceof Error ? failure.message : "";
}

function failedResult(error: string): SignInResult {
  return { ok: false, error };
}
