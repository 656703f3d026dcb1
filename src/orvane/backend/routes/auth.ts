import { desktopBridge } from "@/lib/bridge/bridge";
import { currentIdentity, identityProblem, signOut } from "@/lib/session/identity";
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

/** Routes for environment discovery, the current session and sign-out. */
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
