import { randomBytes } from "node:crypto";
import { parse } from "hono/utils/cookie";
import type { Authenticate } from "../../accounts/signed-in";
import { bearerOf } from "../../sign-in/service";

const LASTS_MS = 10 * 60 * 1000;

export const PREVIEW_COOKIE = "__preview_session";

/** How previews are signed in: by bearer, by `token` in the address, or by a cookie for what can send neither. */
export class PreviewSignIn {
  readonly #authenticate: Authenticate;
  /** Cookies open previews only, and not for long: whoever shows one asks again while it is open. */
  readonly #cookies = new Map<string, { userId: string; until: number }>();

  constructor(authenticate: Authenticate) {
    this.#authenticate = authenticate;
  }

  /** Answers the value of a new cookie. */
  begin(userId: string): string {
    for (const [value, { until }] of this.#cookies) if (until < Date.now()) this.#cookies.delete(value);
    const value = randomBytes(32).toString("base64url");
    this.#cookies.set(value, { userId, until: Date.now() + LASTS_MS });
    return value;
  }

  /** Whom a request stands for. Its sign-in is taken out, since the program that gets the request must not see it. */
  take(address: URL, headers: Headers): string | undefined {
    const byHeader = this.#authenticate(bearerOf(headers.get("authorization") ?? undefined));
    if (byHeader) headers.delete("authorization");
    const byAddress = this.#authenticate(address.searchParams.get("token") ?? "");
    if (byAddress) address.searchParams.delete("token");
    const session = this.#cookies.get(parse(headers.get("cookie") ?? "")[PREVIEW_COOKIE] ?? "");
    // Cookies of this host are the platform's, all of them.
    headers.delete("cookie");
    const byCookie = session && session.until > Date.now() ? session.userId : undefined;
    return (byHeader ?? byAddress)?.person.userId ?? byCookie;
  }
}
