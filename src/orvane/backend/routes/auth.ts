import { desktopBridge } from "@/lib/bridge/bridge";
import { isEmailAddress } from "@/lib/session/email-address";
import { finishEmailSignIn, finishPasswordSignIn, startEmailCode, startSignUp } from "@/lib/session/email-sign-in";
import { currentIdentity, identityProblem, type SignInResult, signInWithPat, signOut } from "@/lib/session/identity";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerGet, registerPost } from "../router/router";

interface EnvironmentInfo {
  readonly environmentId: string;
  readonly label: string;
  readonly platform: string;
  readonly version: string;
  readonly capabilities: Readonly<Record<string, boolean | string>>;
}

interface SessionPrincipal {
  readonly kind: "session";
  readonly id: string;
  readonly label: string;
  readonly scopes: readonly string[];
  readonly expiresAt: number;
}

/** Routes for environment discovery, sign-in and sign-out. */
export function registerAuthRoutes(): void {
  registerGet("/.well-known/opennibbbot/environment", () => jsonResponse(describeEnvironment()));
  registerGet("/.well-known/orvanebot/environment", () => jsonResponse(describeEnvironment()));

  registerGet("/api/auth/session", () => {
    const principal = describeSessionPrincipal();
    if (!principal) throw new HttpError(identityProblem() ?? "Sign in to Orvane to continue", 401);
    return jsonResponse(principal);
  });

  registerGet("/api/auth/sessions", () => {
    const principal = describeSessionPrincipal();
    const sessions = principal ? [{ ...principal, current: true, createdAt: 0, lastSeenAt: Date.now() }] : [];
    return jsonResponse({ sessions });
  });

  registerDelete("/api/auth/sessions/:id", endSession);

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

  registerPost("/api/auth/sign-out", endSession);
}

function describeEnvironment(): EnvironmentInfo {
  return {
    environmentId: "orvane-cloud",
    label: APP_CONFIG.productName,
    platform: desktopBridge()?.platform ?? "web",
    version: APP_CONFIG.version,
    capabilities: { remoteSessions: true, selfUpdate: "zoravar-managed", emailSignIn: true, passwordSignIn: true },
  };
}

function describeSessionPrincipal(): SessionPrincipal | undefined {
  const identity = currentIdentity();
  if (!identity) return undefined;
  const scopes = [identity.kind === "pat" ? "pat" : "user"];
  return { kind: "session", id: identity.userId, label: identity.email, scopes, expiresAt: 0 };
}

async function endSession(): Promise<Response> {
  await signOut();
  return jsonResponse({ ok: true });
}

function readEmail(email: unknown): string {
  if (typeof email !== "string" || !isEmailAddress(email)) throw new HttpError("Enter a valid email address");
  return email.toLowerCase();
}

function signInResponse(result: SignInResult, errorStatus: number): Response {
  if (!result.ok) throw new HttpError(result.error, errorStatus);
  return jsonResponse({ ok: true });
}
