import type { Context } from "hono";
import { deleteCookie, getCookie, setCookie } from "hono/cookie";
import type { Sessions } from "../sign-in/sessions";

const SESSION_COOKIE = "orvane-web";
const RETURN_COOKIE = "orvane-web-return";
const COOKIE_OPTIONS = { httpOnly: true, sameSite: "Lax", path: "/" } as const;

export function setSessionCookie(context: Context, accessToken: string): void {
  setCookie(context, SESSION_COOKIE, accessToken, COOKIE_OPTIONS);
}

/** Accepts sessions only: an access token in the cookie could otherwise create a token without its limits. */
export function webUserId(context: Context, sessions: Pick<Sessions, "userIdOf">): string | undefined {
  return sessions.userIdOf(getCookie(context, SESSION_COOKIE) ?? "");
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
