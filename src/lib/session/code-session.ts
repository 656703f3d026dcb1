import type { AuthState } from "@shared/code/session";
import { statusOf } from "@shared/errors/status";
import { isRecord } from "@shared/values/is-record";
import { codeModeAvailable, designModeAvailable } from "@/lib/app-mode/app-mode";
import { desktopBridge } from "@/lib/bridge/bridge";
import { hostedSession, refreshHostedSession } from "./hosted-sign-in";
import { currentIdentity, identityProblem, onBeforeSignOut, onIdentityChange, signOut } from "./identity";

let isServing = false;

/**
 * Shares the page's sign-in with code mode. Only this page refreshes the session, because using a refresh token twice
 * ends the session everywhere.
 */
export function serveCodeAppSession(): void {
  const code = desktopBridge()?.code;
  if (isServing || !code || !codeModeAvailable()) return;
  isServing = true;
  onBeforeSignOut(() => code.beforeSignOut());
  code.serveSession((operation, tokens) => respondToCodeApp(operation, tokens).catch(sessionErrorReply));
  // Report the modes first. The first session state can open a pending link, which creates the code page, and that page
  // reads the modes only at its creation.
  code.reportModes(designModeAvailable() ? ["design"] : []);
  const reportAuth = () => code.reportAuth(authState(), currentIdentity()?.userId);
  reportAuth();
  onIdentityChange(reportAuth);
}

function authState(): AuthState {
  const identity = currentIdentity();
  if (identity) return identity.kind === "pat" ? "needs-email" : "signed-in";
  return identityProblem() ? "unknown" : "signed-out";
}

async function respondToCodeApp(operation: string, tokens: unknown): Promise<object> {
  const session = (await hostedSession()) ?? null;
  if (operation === "get") return { session };
  if (operation === "refresh") return { session: (session && (await refreshHostedSession(session))) ?? null };
  if (operation === "signout") {
    // Do not await the sign-out: it waits for the code application, which is waiting for this reply.
    if (currentIdentity()) signOut();
    return { ok: true };
  }
  const isOwnSession = session && isRecord(tokens) && tokens.refresh_token === session.refresh_token;
  return operation === "adopt" && isOwnSession ? { session } : { error: "rejected" };
}

function sessionErrorReply(error: unknown): { readonly error: "rejected" | "network" } {
  return { error: [400, 401, 403].includes(statusOf(error) ?? 0) ? "rejected" : "network" };
}
