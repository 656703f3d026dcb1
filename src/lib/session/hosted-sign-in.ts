import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { deleteSecret, readSecret, sharedDatabase, storageProblem, writeSecret } from "./secrets";

const sessionSchema = z.object({
  access_token: z.string(),
  refresh_token: z.string(),
  /** When the access token expires, in seconds since the epoch. */
  expires_at: z.number(),
  /** When this browser received the session, by its own clock, in milliseconds. */
  received_at: z.number().optional(),
  user: z.object({ id: z.string(), email: z.string() }),
});

export type HostedSession = z.infer<typeof sessionSchema>;

/** An error from the sign-in service. `status` is 0 if there was no HTTP response. */
export class SignInError extends Error {
  override readonly name = "SignInError";
  readonly status: number;

  constructor(message: string, status: number) {
    super(message);
    this.status = status;
  }

  /** Whether the service rejected the session itself. Other errors may be transient. */
  get isRejection(): boolean {
    return [400, 401, 403].includes(this.status);
  }
}

export const UNREACHABLE = "Orvane is unreachable right now. Check your connection and try again.";

const SECRET_NAME = "session";
const RENEW_BEFORE_MS = 60_000;
const MIN_RENEWAL_AGE_MS = 30 * 60_000;
const REQUEST_TIMEOUT_MS = 15_000;
const RENEW_AGAIN_AFTER_MS = 10_000;

/** Connects this browser's tabs. A tab does not receive its own messages. */
const tabs = typeof BroadcastChannel === "function" ? new BroadcastChannel("orvanebot.session") : undefined;
const listeners = new Set<() => void>();
tabs?.addEventListener("message", notifyListeners);

/** E-mails a one-time code. Without `newUser` the address must have an account. */
export async function sendEmailCode(email: string, newUser?: Readonly<Record<string, string>>): Promise<void> {
  await postToAuthService("/code", { email, createsUser: newUser !== undefined, data: newUser });
}

export async function verifyEmailCode(email: string, code: string): Promise<HostedSession | undefined> {
  return storeSession(await postToAuthService("/verify", { email, code }));
}

export async function signInByPassword(email: string, password: string): Promise<HostedSession | undefined> {
  return storeSession(await postToAuthService("/password", { email, password }));
}

/** The running refresh of an expiring session. A failed refresh stays here for a while. */
let renewal: Promise<HostedSession | undefined> | undefined;

/**
 * The stored session, refreshed if it is about to expire. Returns the old session if the sign-in service is
 * unreachable, and undefined if the service has ended the session. An ended session stays stored until the user is
 * signed out.
 */
export async function hostedSession(): Promise<HostedSession | undefined> {
  const session = await readSession();
  if (!session || !isExpiring(session)) return session;
  renewal ??= renewExpiringSession(session);
  return renewal;
}

/**
 * Whether to refresh the session now. With a clock that is an hour fast, every session looks expired, so one that was
 * received recently is not refreshed. A refresh for each request would soon sign the user out: a refresh token works
 * only once, and its successor is lost if the page closes before the response.
 */
function isExpiring({ expires_at, received_at = 0 }: HostedSession): boolean {
  const now = Date.now();
  return expires_at * 1000 - RENEW_BEFORE_MS <= now && Math.abs(now - received_at) > MIN_RENEWAL_AGE_MS;
}

async function renewExpiringSession(session: HostedSession): Promise<HostedSession | undefined> {
  let isUnreachable = false;
  try {
    return await refreshHostedSession(session);
  } catch (error) {
    isUnreachable = !(error instanceof SignInError) || !error.isRejection;
    return isUnreachable ? session : undefined;
  } finally {
    // Keep a failed refresh for a while. Otherwise each request would wait for its own timeout.
    setTimeout(() => (renewal = undefined), isUnreachable ? RENEW_AGAIN_AFTER_MS : 0);
  }
}

/**
 * Refreshes the session. A refresh token is single-use and shared by all tabs, so one tab refreshes under a lock and
 * the others read its result.
 */
export async function refreshHostedSession(known?: HostedSession): Promise<HostedSession | undefined> {
  const before = known ?? (await readSession());
  return withSessionLock(async () => {
    const session = await readSession();
    if (!session || session.refresh_token !== before?.refresh_token) return session;
    const response = await postToAuthService("/refresh", { refresh_token: session.refresh_token });
    const renewed = { ...sessionSchema.parse(response), received_at: Date.now() };
    const current = await readSession();
    if (current?.refresh_token !== session.refresh_token) {
      // The user has signed out during the request, so do not sign them in again.
      revokeSession(renewed);
      return current;
    }
    const replaced = unstored?.session === session ? unstored.replaced : session.refresh_token;
    unstored = (await writeSession(renewed)) ? undefined : { replaced, session: renewed };
    return renewed;
  });
}

/**
 * A refreshed session that could not be stored, for example on a full disk. It is used instead of the stored one,
 * because refreshing the stored session a second time would sign the user out. `replaced` is the refresh token in
 * storage.
 */
let unstored: { readonly replaced: string; readonly session: HostedSession } | undefined;

/** Whether this browser has a stored session. The platform may have ended it. */
export async function hasHostedSession(): Promise<boolean> {
  return (await readSession()) !== undefined;
}

/** Ends the session on this device, in every tab. */
export async function hostedLocalSignOut(): Promise<void> {
  const session = await readSession();
  await clearSession();
  if (session) revokeSession(session);
}

/** Notifies this browser's other tabs of a sign-in or sign-out. */
export function notifyOtherTabs(): void {
  tabs?.postMessage("changed");
}

/** Subscribes to sign-in and sign-out in this browser's other tabs only. */
export function onChangeInOtherTab(listener: () => void): () => void {
  tabs?.addEventListener("message", listener);
  return () => tabs?.removeEventListener("message", listener);
}

/** Subscribes to sign-in and sign-out, including in other tabs. */
export function onHostedSessionChange(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

async function readSession(): Promise<HostedSession | undefined> {
  try {
    const stored = sessionSchema.parse(JSON.parse((await readSecret(SECRET_NAME, sharedDatabase)) ?? ""));
    return stored.refresh_token === unstored?.replaced ? unstored.session : stored;
  } catch {
    // Treat an unreadable session as signed out: the user signs in again.
    return undefined;
  }
}

function writeSession(session: HostedSession): Promise<boolean> {
  return writeSecret(SECRET_NAME, JSON.stringify({ ...session, received_at: Date.now() }), sharedDatabase);
}

async function storeSession(payload: unknown): Promise<HostedSession | undefined> {
  const session = sessionSchema.safeParse(payload).data;
  if (!session) return undefined;
  if (!(await writeSession(session))) {
    revokeSession(session);
    throw new SignInError(storageProblem(), 0);
  }
  broadcastChange();
  return session;
}

async function clearSession(): Promise<void> {
  await deleteSecret(SECRET_NAME, sharedDatabase);
  broadcastChange();
}

const ENDED_HERE = "the session has already ended on this device";

/** Revokes the session on the sign-in service. `keepalive` lets the request survive a page reload. */
function revokeSession(session: HostedSession): void {
  const headers = { authorization: `Bearer ${session.access_token}` };
  postToAuthService("/sign-out", {}, { headers, keepalive: true }).catch(ignored(ENDED_HERE));
}

function broadcastChange(): void {
  notifyOtherTabs();
  notifyListeners();
}

function notifyListeners(): void {
  for (const listener of [...listeners]) listener();
}

function withSessionLock<Value>(work: () => Promise<Value>): Promise<Value> {
  return navigator.locks ? navigator.locks.request("orvanebot.session", work) : work();
}

async function postToAuthService(path: string, body: object, options: RequestInit = {}): Promise<unknown> {
  let response: Response;
  try {
    response = await fetch(APP_CONFIG.authServiceUrl + path, {
      ...options,
      method: "POST",
      headers: { "content-type": "application/json", apikey: APP_CONFIG.authServiceKey, ...options.headers },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(REQUEST_TIMEOUT_MS),
    });
  } catch {
    throw new SignInError(UNREACHABLE, 0);
  }
  const payload: unknown = await response.json().catch(ignored("the HTTP status is sufficient", {}));
  if (response.ok) return payload;
  const { message = "" } = z.object({ message: z.string() }).safeParse(payload).data ?? {};
  throw new SignInError(message, response.status);
}
