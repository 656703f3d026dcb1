import { useEffect, useState } from "react";
import { type AuthSession, fetchAuthSession } from "./session-client";

/** The user's session, which the component needs for its role. Undefined until it has been read. */
export function useAuthSession(): AuthSession | undefined {
  const [session, setSession] = useState<AuthSession>();
  useEffect(() => {
    let isOver = false;
    fetchAuthSession().then((read) => {
      if (!isOver) setSession(read);
    });
    return () => {
      isOver = true;
    };
  }, []);
  return session;
}

export function isAdminSession(session: AuthSession | undefined): boolean {
  return session?.kind === "session" && session.scopes.includes("admin");
}
