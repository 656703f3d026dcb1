import type { PrivateSecret } from "@shared/code/desktop-modules";
import { type CodeSession, SESSION_KEY, type SessionResult } from "@shared/code/session";
import { isRecord } from "@shared/values/is-record";
import { z } from "zod";
import type { SecretStore } from "../secrets/secret-store";
import type { SessionOperation, SessionTokens } from "./session-requests";

const NAME_PREFIX = "code.";
/** The name does not match `STORED_KEY`, so that the code page can neither read nor list it. */
const PHONE_ACCESS = `${NAME_PREFIX}phone-access`;
const STORED_KEY = /^orvane\.(project|firecrawl|pat\.[A-Za-z0-9_-]{1,128})$/;

const filled = z.string().min(1);
const hostedSession = z.object({
  access_token: filled,
  refresh_token: filled,
  expires_at: z.number(),
  user: z.object({ id: filled, email: z.string().catch("") }),
});
const codeTokens = z.object({ accessToken: filled, refreshToken: filled });

type Store = Pick<SecretStore, "get" | "set" | "delete" | "names">;
type Ask = (op: SessionOperation, tokens?: SessionTokens) => Promise<unknown>;

/**
 * The secrets of the code application. Its session is never stored: if two clients use the same refresh token, the
 * platform ends the session for both. So the session is requested from the main page each time.
 */
export class CodeSecrets {
  readonly #store: Store;
  readonly #askOrvane: Ask;
  readonly phoneAccess: PrivateSecret;
  /** The main page's last reply, used while that page cannot reply. */
  #lastSession: CodeSession | null = null;

  constructor(store: Store, askOrvane: Ask) {
    this.#store = store;
    this.#askOrvane = askOrvane;
    this.phoneAccess = {
      read: () => store.get(PHONE_ACCESS),
      write: (text) => store.set(PHONE_ACCESS, text),
      delete: () => store.delete(PHONE_ACCESS),
    };
  }

  get hasPhoneAccess(): boolean {
    return this.#names().includes(PHONE_ACCESS);
  }

  async get(key: unknown): Promise<unknown> {
    if (key === SESSION_KEY) return this.session();
    if (!isStoredKey(key)) return null;
    const text = await this.#store.get(NAME_PREFIX + key);
    try {
      return JSON.parse(text ?? "null");
    } catch {
      return null;
    }
  }

  async set(key: unknown, value: unknown): Promise<boolean> {
    if (key === SESSION_KEY) return this.#passSessionToOrvane(value);
    if (!isStoredKey(key)) return false;
    await this.#store.set(NAME_PREFIX + key, JSON.stringify(value ?? null));
    return true;
  }

  async delete(key: unknown): Promise<void> {
    if (isStoredKey(key)) await this.#store.delete(NAME_PREFIX + key);
  }

  async keys(): Promise<string[]> {
    return [...((await this.session()) ? [SESSION_KEY] : []), ...this.storedKeys()];
  }

  storedKeys(): string[] {
    return this.#names()
      .map((name) => name.slice(NAME_PREFIX.length))
      .filter(isStoredKey);
  }

  async session(): Promise<CodeSession | null> {
    const reply = await this.#askOrvane("get");
    if (isSuccess(reply)) this.#lastSession = toCodeSession(reply.session);
    return this.#lastSession;
  }

  async refresh(): Promise<SessionResult> {
    const reply = await this.#askOrvane("refresh");
    if (!isSuccess(reply)) return toFailure(reply);
    this.#lastSession = toCodeSession(reply.session);
    return this.#lastSession ? { ok: true, session: this.#lastSession } : { ok: true };
  }

  async signOut(): Promise<SessionResult> {
    const reply = await this.#askOrvane("signout");
    if (!isSuccess(reply)) return toFailure(reply);
    this.forgetSession();
    return { ok: true };
  }

  async clearCodeSecrets(): Promise<void> {
    for (const name of this.#names()) await this.#store.delete(name);
    this.forgetSession();
  }

  forgetSession(): void {
    this.#lastSession = null;
  }

  #names(): string[] {
    return this.#store.names().filter((name) => name.startsWith(NAME_PREFIX));
  }

  async #passSessionToOrvane(value: unknown): Promise<boolean> {
    const tokens = fromCodeSession(value);
    if (!tokens) return false;
    if (tokens.refresh_token === this.#lastSession?.refreshToken) return true;
    const reply = await this.#askOrvane("adopt", tokens);
    const session = isSuccess(reply) && toCodeSession(reply.session);
    if (!session) throw new Error("Orvane did not take the sign-in");
    this.#lastSession = session;
    return true;
  }
}

function toCodeSession(value: unknown): CodeSession | null {
  const { data } = hostedSession.safeParse(value);
  if (!data) return null;
  const { access_token: accessToken, refresh_token: refreshToken, expires_at: seconds, user } = data;
  return { v: 1, accessToken, refreshToken, expiresAt: seconds * 1000, user };
}

function fromCodeSession(value: unknown): SessionTokens | null {
  const { data } = codeTokens.safeParse(value);
  return data ? { access_token: data.accessToken, refresh_token: data.refreshToken } : null;
}

function isStoredKey(key: unknown): key is string {
  return typeof key === "string" && STORED_KEY.test(key);
}

function isSuccess(reply: unknown): reply is { readonly session?: unknown } {
  return isRecord(reply) && !("error" in reply);
}

function toFailure(reply: unknown): SessionResult {
  return { ok: false, kind: isRecord(reply) && reply.error === "rejected" ? "rejected" : "network" };
}
