import { useLoaded } from "@/lib/loading/use-loading";
import { type AuthSession, fetchAuthSession } from "./session-client";

/** The signed-in user's session, for components that depend on the user's role. Undefined until it is loaded. */
export function useAuthSession(): AuthSession | undefined {
  return useLoaded(readSession).value;
}

const readSession = () => fetchAuthSession();

export function isAdminSession(session: AuthSession | undefined): boolean {
  return session?.kind === "session" && session.scopes.includes("admin");
}
