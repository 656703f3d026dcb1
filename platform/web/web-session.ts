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
 * The sign-ins on the web site. A browser sends a cookie to every port of its host, so also to other servers on this
 * computer. The cookie therefore holds an id that only the web site accepts, and that only reads: each form also sends a
 * proof from the local storage, which the browser keeps for each port (see `webPage`).
 */
export interface WebSessions {
  /** Returns the script that stores the proof. It must be in the response's page. */
  begin(context: Context, userId: string): string;
  userIdOf(context: Context): Promise<string | undefined>;
}

export function openWebSessions(records: OpenCollection): WebSessions {
  /** By the digest of the id. */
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

/** Sends the visitor to the sign-in page, and remembers the page that they asked for. */
export function redirectToSignIn(context: Context, returnPath = context.req.path): Response {
  setCookie(context, RETURN_COOKIE, returnPath, { ...COOKIE_OPTIONS, maxAge: 900 });
  return context.redirect("/auth");
}

/** The page that the visitor asked for before signing in. Only a path on this site is accepted. */
export function takeReturnPath(context: Context): string | undefined {
  const path = deleteCookie(context, RETURN_COOKIE, COOKIE_OPTIONS);
  return path && /^(?:\/[\w-]+)+$/.test(path) ? path : undefined;
}
