import { randomBytes } from "node:crypto";
import { z } from "zod";
import type { User } from "../accounts/users";
import type { OpenCollection } from "../records/collection";
import { sha256 } from "../records/sha256";
import { readClaims, readExpiredClaims, signClaims } from "./jwt";

const sessionSchema = z.object({
  sessionId: z.string(),
  userId: z.string(),
  /** Digests of the currently valid refresh token and of those already used. */
  current: z.string(),
  used: z.array(z.string()),
  createdAt: z.string(),
});

type SessionRecord = z.infer<typeof sessionSchema>;

/** The tokens returned to a client that has signed in. */
interface Session {
  readonly access_token: string;
  readonly refresh_token: string;
  /** The expiry time in seconds since the epoch. */
  readonly expires_at: number;
  readonly user: { readonly id: string; readonly email: string };
}

const ACCESS_SECONDS = 3600;

/**
 * The sign-in sessions. Each refresh token works once; a reused one may have been stolen, so reuse ends the session.
 */
export interface Sessions {
  begin(user: User): Session;
  refresh(refreshToken: string): Session | undefined;
  /** Ends the session of an access token, even if the token has expired. */
  end(accessToken: string): void;
  /** Whether the session of an access token still exists. The token itself may have expired. */
  isOpen(accessToken: string): boolean;
  /** Returns the user id for an access token, or undefined if the token is invalid or its session has ended. */
  userIdOf(accessToken: string): string | undefined;
}

export function openSessions(
  records: OpenCollection,
  key: string,
  userById: (userId: string) => User | undefined,
): Sessions {
  const sessions = records("sign-in-sessions", sessionSchema);
  return {
    begin(user) {
      const sessionId = crypto.randomUUID();
      const createdAt = new Date().toISOString();
      return issueTokens(user, { sessionId, userId: user.userId, current: "", used: [], createdAt });
    },
    refresh(refreshToken) {
      const digest = sha256(refreshToken);
      const record = sessions.values().find((session) => session.current === digest || session.used.includes(digest));
      const user = record && userById(record.userId);
      if (!user) return undefined;
      if (record.current === digest)
        return issueTokens(user, { ...record, used: [...record.used, digest].slice(-500) });
      sessions.remove(record.sessionId);
      return undefined;
    },
    end(accessToken) {
      const session = sessionOf(readExpiredClaims(accessToken, key));
      if (session) sessions.remove(session.sessionId);
    },
    isOpen: (accessToken) => sessionOf(readExpiredClaims(accessToken, key)) !== undefined,
    userIdOf: (accessToken) => sessionOf(readClaims(accessToken, key))?.userId,
  };

  function sessionOf(claims: Record<string, unknown> | undefined): SessionRecord | undefined {
    return typeof claims?.session_id === "string" ? sessions.get(claims.session_id) : undefined;
  }

  function issueTokens(user: User, record: SessionRecord): Session {
    const refreshToken = randomBytes(32).toString("base64url");
    sessions.put(record.sessionId, { ...record, current: sha256(refreshToken) });
    const profile = { id: user.userId, email: user.email };
    const expiresAt = Math.floor(Date.now() / 1000) + ACCESS_SECONDS;
    const claims = { sub: profile.id, email: profile.email, session_id: record.sessionId, exp: expiresAt };
    return { access_token: signClaims(claims, key), refresh_token: refreshToken, expires_at: expiresAt, user: profile };
  }
}
