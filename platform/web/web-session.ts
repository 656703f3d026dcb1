import { randomBytes } from "node:crypto";
import type { Context } from "hono";
import { deleteCookie, getCookie, setCookie } from "hono/cookie";
import { z } from "zod";
import type { OpenCollection } from "../records/collection";
import { sha256 } from "../records/sha256";
import { PROOF } from "./page";

const SESSION_COOKIE = "orvane-web";
const RETURN_COOKIE = "orvane-web-return";
const COOKIE_OPTIONS = { httpOnly: true, sameSite: "Lax", path: "/" } as const;
const LIFETIME_MS = 60 * 60 * 1000;

const webSessionSchema = z.object({ userId: z.string(), expiresAt: z.number(), proofDigest: z.string() });

/**
 * The sign-ins on the web site. Browsers send a host's cookies to all of its ports, so other servers on this computer
 * receive the cookie too. The cookie therefore contains an id that only the web site accepts, and that only allows
 * reading. To change anything, a form must also send the proof, a CSRF token from the local storage (see `webPage`).
 * Browsers separate that storage by port.
 */
export interface WebSessions {
  /** Starts a session. Returns the script that stores the proof, which the response's page must include. */
  begin(context: Context, userId: string): string;
  userIdOf(context: Context): Promise<string | undefined>;
}

export function openWebSessions(records: OpenCollection): WebSessions {
  /** The sessions by the digest of their id. */
  const sessions = records("web-sessions", webSessionSchema);
  return {
    begin(context, userId) {
      sessions.purge((_, { expiresAt }) => expiresAt <= Date.now());
      const id = randomBytes(24).toString("base64url");
      const proof = randomBytes(24).toString("base64url");
      sessions.put(sha256(id), { userId, expiresAt: Date.now() + LIFETIME_MS, proofDigest: sha256(proof) });
      setCookie(context, SESSION_COOKIE, id, COOKIE_OPTIONS);
      return `<script>localStorage.setItem("${PROOF}", "${proof}")</script>`;
    },
    async userIdOf(context) {
      const session = sessions.get(sha256(getCookie(context, SESSION_COOKIE) ?? ""));
      if (!session || session.expiresAt <= Date.now()) return undefined;
      if (context.req.method === "GET") return session.userId;
      const proof = (await context.req.parseBody())[PROOF];
      return typeof proof === "string" && sha256(proof) === session.proofDigest ? session.userId : undefined;
    },
  };
}

/** Redirects the visitor to the sign-in page, and stores the requested page for afterwards. */
export function redirectToSignIn(context: Context, returnPath = context.req.path): Response {
  setCookie(context, RETURN_COOKIE, returnPath, { ...COOKIE_OPTIONS, maxAge: 900 });
  return context.redirect("/auth");
}

/** Returns the page that the visitor requested before signing in. Accepts only paths on this site. */
export function takeReturnPath(context: Context): string | undefined {
  const path = deleteCookie(context, RETURN_COOKIE, COOKIE_OPTIONS);
  return path && /^(?:\/[\w-]+)+$/.test(path) ? path : undefined;
}
