import { useLoaded } from "@/lib/loading/use-loading";
import { type AuthSession, fetchAuthSession } from "./session-client";

/** The user's session, which the component needs for its role. Undefined until it has been read. */
export function useAuthSession(): AuthSession | undefined {
  return useLoaded(readSession).value;
}

const readSession = () => fetchAuthSession();

export function isAdminSession(session: AuthSession | undefined): boolean {
  return session?.kind === "session" && session.scopes.includes("admin");
}
