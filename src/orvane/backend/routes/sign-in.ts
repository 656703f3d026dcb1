import { isEmailAddress } from "@/lib/session/email-address";
import { finishEmailSignIn, finishPasswordSignIn, startEmailCode, startSignUp } from "@/lib/session/email-sign-in";
import { type SignInResult, signInWithPat } from "@/lib/session/identity";
import { HttpError, jsonResponse } from "../router/responses";
import { registerPost } from "../router/router";

/** Routes for each way to sign in, and to create an account. */
export function registerSignInRoutes(): void {
  registerPost("/api/auth/email/start", async ({ body }) => {
    const email = readEmail((await body()).email);
    return signInResponse(await startEmailCode(email), 400);
  });

  registerPost("/api/auth/email/signup", async ({ body }) => {
    const { email, acceptedTerms } = await body();
    const address = readEmail(email);
    if (acceptedTerms !== true) {
      throw new HttpError("Accept the Terms of Service and Privacy Policy to create an account");
    }
    return signInResponse(await startSignUp(address), 400);
  });

  registerPost("/api/auth/email/verify", async ({ body }) => {
    const { email, code } = await body();
    if (typeof email !== "string" || typeof code !== "string") throw new HttpError("Email and code are required");
    return signInResponse(await finishEmailSignIn(email.trim().toLowerCase(), code), 401);
  });

  registerPost("/api/auth/password", async ({ body }) => {
    const { email, password } = await body();
    const address = readEmail(typeof email === "string" ? email.trim() : email);
    if (typeof password !== "string" || password === "") throw new HttpError("Enter your password");
    return signInResponse(await finishPasswordSignIn(address, password), 401);
  });

  registerPost("/api/auth/pair", async ({ body }) => {
    const { code } = await body();
    if (typeof code !== "string") throw new HttpError("Paste an Orvane API key");
    return signInResponse(await signInWithPat(code), 401);
  });
}

function readEmail(email: unknown): string {
  if (typeof email !== "string" || !isEmailAddress(email)) throw new HttpError("Enter a valid email address");
  return email.toLowerCase();
}

function signInResponse(result: SignInResult, errorStatus: number): Response {
  if (!result.ok) throw new HttpError(result.error, errorStatus);
  return jsonResponse({ ok: true });
}
