import { randomBytes } from "node:crypto";
import { parse } from "hono/utils/cookie";
import type { Authenticate, Caller } from "../../accounts/signed-in";
import { bearerOf } from "../../sign-in/service";

const COOKIE_LIFETIME_MS = 10 * 60 * 1000;

export const PREVIEW_COOKIE = "__preview_session";

/**
 * Authenticates preview requests by bearer header, by `token` query parameter, or by cookie for clients that can send
 * neither.
 */
export class PreviewSignIn {
  readonly #authenticate: Authenticate;
  /** Cookie sessions are short-lived and valid for previews only; the client renews them while a preview is open. */
  readonly #cookies = new Map<string, { caller: Caller; until: number }>();

  constructor(authenticate: Authenticate) {
    this.#authenticate = authenticate;
  }

  /** Starts a cookie session and returns the cookie's value. */
  begin(caller: Caller): string {
    for (const [value, { until }] of this.#cookies) if (until < Date.now()) this.#cookies.delete(value);
    const value = randomBytes(32).toString("base64url");
    this.#cookies.set(value, { caller, until: Date.now() + COOKIE_LIFETIME_MS });
    return value;
  }

  /** Returns the request's caller and removes its credentials, which the previewed program must not see. */
  takeCaller(address: URL, headers: Headers): Caller | undefined {
    const byHeader = this.#authenticate(bearerOf(headers.get("authorization") ?? undefined));
    if (byHeader) headers.delete("authorization");
    const byAddress = this.#authenticate(address.searchParams.get("token") ?? "");
    if (byAddress) address.searchParams.delete("token");
    const session = this.#cookies.get(parse(headers.get("cookie") ?? "")[PREVIEW_COOKIE] ?? "");
    // All cookies of this host belong to the platform, so none is forwarded.
    headers.delete("cookie");
    const isValid = session && session.until > Date.now() && session.caller.isSignedIn();
    return byHeader ?? byAddress ?? (isValid ? session.caller : undefined);
  }
}
