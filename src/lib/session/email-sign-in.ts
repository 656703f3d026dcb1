import { z } from "zod";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { sendEmailCode, signInByPassword, verifyEmailCode } from "./hosted-sign-in";
import { adoptHostedSession, type SignInAnswer } from "./identity";

/** What the platform allows for an address; "unknown" when it does not say. */
export type EmailFlow = "signin" | "signup" | "closed" | "sso" | "unknown";

const CHECK_LASTS_MS = 6000;
const CLOSED = "New accounts are closed right now.";
const NO_SESSION = "Signed in, but no session was returned";

const checkSchema = z.object({
  mode: z.enum(["signin", "signup", "closed", "sso"]).optional().catch(undefined),
  allowed: z.boolean().optional().catch(undefined),
});

export async function checkEmailFlow(email: string, ask: typeof fetch = fetch): Promise<EmailFlow> {
  try {
    const response = await ask(`${APP_CONFIG.backendUrl}/access/check-email`, {
      method: "POST",
      headers: { "content-type": "application/json" },
      body: JSON.stringify({ email }),
      signal: AbortSignal.timeout(CHECK_LASTS_MS),
    });
    if (!response.ok) return "unknown";
    const { mode, allowed } = checkSchema.parse(await response.json());
    return mode ?? (allowed === false ? "closed" : "unknown");
  } catch {
    return "unknown";
  }
}

/** E-mails a sign-in code to somebody who has an account. */
export async function startEmailCode(email: string): Promise<SignInAnswer> {
  try {
    await sendEmailCode(email);
    return { ok: true };
  } catch (failure) {
    const isUnknown = /signups? not allowed|not allowed for otp|user not found|no user/i.test(textOf(failure));
    const noAccount = `No Orvane account for ${email}. Sign up at ${APP_CONFIG.webUrl} first.`;
    return refusal(isUnknown ? noAccount : authErrorText(failure, "Could not send the code"));
  }
}

/** E-mails a code that makes an account, or signs in where there is one. */
export async function startSignUp(email: string, ask: typeof fetch = fetch): Promise<SignInAnswer> {
  switch (await checkEmailFlow(email, ask)) {
    case "closed":
      return refusal(CLOSED);
    case "sso":
      return refusal("Your organization signs in with single sign-on, which this app does not offer yet.");
    case "signin":
      return startEmailCode(email);
    case "signup":
    case "unknown":
      return sendSignUpCode(email, new Date());
  }
}

export async function finishEmailSignIn(email: string, code: string): Promise<SignInAnswer> {
  try {
    const session = await verifyEmailCode(email, code.trim());
    return session ? await adoptHostedSession() : refusal(NO_SESSION);
  } catch (failure) {
    return refusal(authErrorText(failure, "That code did not work"));
  }
}

export async function finishPasswordSignIn(email: string, password: string): Promise<SignInAnswer> {
  try {
    const session = await signInByPassword(email, password);
    return session ? await adoptHostedSession() : refusal(NO_SESSION);
  } catch (failure) {
    return refusal(passwordErrorText(failure));
  }
}

async function sendSignUpCode(email: string, now: Date): Promise<SignInAnswer> {
  try {
    await sendEmailCode(email, { terms_accepted_at: now.toISOString(), signup_source: "orvane-ios" });
    return { ok: true };
  } catch (failure) {
    if (/signups? not allowed/i.test(textOf(failure))) return refusal(CLOSED);
    return refusal(authErrorText(failure, "Could not send the code"));
  }
}

function passwordErrorText(failure: unknown): string {
  const text = textOf(failure);
  if (/invalid login credentials/i.test(text)) return "That email and password did not match an account";
  if (/email not confirmed/i.test(text)) return "Confirm your email address before signing in";
  if (/password[^.]*(not set|disabled|unsupported)/i.test(text)) {
    return "That account has no password. Sign in with an emailed code instead.";
  }
  return authErrorText(failure, "Could not sign in");
}

function authErrorText(failure: unknown, otherwise: string): string {
  return textOf(failure).trim() || otherwise;
}

function textOf(failure: unknown): string {
  return failure instanceof Error ? failure.message : "";
}

function refusal(error: string): SignInAnswer {
  return { ok: false, error };
}
