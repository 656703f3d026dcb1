import { z } from "zod";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { deleteSecret, NOTHING_KEPT, readSecret, sharedDatabase, writeSecret } from "./secrets";

const sessionSchema = z.object({
  access_token: z.string(),
  refresh_token: z.string(),
  /** In seconds. */
  expires_at: z.number(),
  user: z.object({ id: z.string(), email: z.string() }),
});

export type HostedSession = z.infer<typeof sessionSchema>;

/** A refusal or failure of the sign-in service; `status` is 0 when it could not be asked. */
export class SignInError extends Error {
  override readonly name = "SignInError";
  readonly status: number;

  constructor(message: string, status: number) {
    super(message);
    this.status = status;
  }

  /** The service refused the session itself; anything else may pass. */
  get isRefusal(): boolean {
    return [400, 401, 403].includes(this.status);
  }
}

export const UNREACHABLE = "Orvane is unreachable right now. Check your connection and try again.";

const SECRET_NAME = "session";
const RENEW_BEFORE_MS = 60_000;
const REQUEST_LASTS_MS = 15_000;

/** Tells the other tabs of this browser; a tab never hears itself. */
const tabs = typeof BroadcastChannel === "function" ? new BroadcastChannel("orvanebot.session") : undefined;
const listeners = new Set<() => void>();
tabs?.addEventListener("message", tellListeners);

/** E-mails a one-time code. Without `newUser` the address must have an account. */
export async function sendEmailCode(email: string, newUser?: Readonly<Record<string, string>>): Promise<void> {
  await ask("/code", { email, createsUser: newUser !== undefined, data: newUser });
}

export async function verifyEmailCode(email: string, code: string): Promise<HostedSession | undefined> {
  return keep(await ask("/verify", { email, code }));
}

export async function signInByPassword(email: string, password: string): Promise<HostedSession | undefined> {
  return keep(await ask("/password", { email, password }));
}

/** The session of this browser, renewed when it is about to end. While the service cannot be asked, the old one stays. */
export async function hostedSession(): Promise<HostedSession | undefined> {
  const session = await readSession();
  if (!session || session.expires_at * 1000 - RENEW_BEFORE_MS > Date.now()) return session;
  try {
    return await refreshHostedSession(session);
  } catch (problem) {
    if (!(problem instanceof SignInError) || !problem.isRefusal) return session;
    await forget();
    return undefined;
  }
}

/**
 * Renews the session. A refresh token is good once for all tabs together, so one tab renews at a time and the others
 * take over what it got.
 */
export async function refreshHostedSession(known?: HostedSession): Promise<HostedSession | undefined> {
  const before = known ?? (await readSession());
  return alone(async () => {
    const session = await readSession();
    if (!session || session.refresh_token !== before?.refresh_token) return session;
    const renewed = sessionSchema.parse(await ask("/refresh", { refresh_token: session.refresh_token }));
    await writeSession(renewed);
    return renewed;
  });
}

/** Ends the session on this device, in every tab. */
export async function endHostedSession(): Promise<void> {
  const session = await readSession();
  await forget();
  if (session) tellOfEnd(session);
}

/** Hears that somebody has signed in or out, also in another tab. */
export function onHostedSessionChange(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

async function readSession(): Promise<HostedSession | undefined> {
  try {
    return sessionSchema.parse(JSON.parse((await readSecret(SECRET_NAME, sharedDatabase)) ?? ""));
  } catch {
    return undefined;
  }
}

function writeSession(session: HostedSession): Promise<boolean> {
  return writeSecret(SECRET_NAME, JSON.stringify(session), sharedDatabase);
}

async function keep(answer: unknown): Promise<HostedSession | undefined> {
  const session = sessionSchema.safeParse(answer).data;
  if (!session) return undefined;
  if (!(await writeSession(session))) {
    tellOfEnd(session);
    throw new SignInError(NOTHING_KEPT, 0);
  }
  announce();
  return session;
}

async function forget(): Promise<void> {
  await deleteSecret(SECRET_NAME, sharedDatabase);
  announce();
}

/** On this device the session has ended already: nobody waits for the service, and the page may load anew meanwhile. */
function tellOfEnd(session: HostedSession): void {
  const headers = { authorization: `Bearer ${session.access_token}` };
  ask("/sign-out", {}, { headers, keepalive: true }).catch(() => {});
}

function announce(): void {
  tabs?.postMessage("changed");
  tellListeners();
}

function tellListeners(): void {
  for (const listener of [...listeners]) listener();
}

function alone<Value>(work: () => Promise<Value>): Promise<Value> {
  return navigator.locks ? navigator.locks.request("orvanebot.session", work) : work();
}

async function ask(path: string, body: object, options: RequestInit = {}): Promise<unknown> {
  let response: Response;
  try {
    response = await fetch(APP_CONFIG.authServiceUrl + path, {
      ...options,
      method: "POST",
      headers: { "content-type": "application/json", apikey: APP_CONFIG.authServiceKey, ...options.headers },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(REQUEST_LASTS_MS),
    });
  } catch {
    throw new SignInError(UNREACHABLE, 0);
  }
  const answer: unknown = await response.json().catch(() => ({}));
  if (response.ok) return answer;
  const { message = "" } = z.object({ message: z.string() }).safeParse(answer).data ?? {};
  throw new SignInError(message, response.status);
}
