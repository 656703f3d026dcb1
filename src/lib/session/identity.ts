import { desktopBridge } from "@/lib/bridge/bridge";
import {
  endHostedSession,
  hostedSession,
  onHostedSessionChange,
  refreshHostedSession,
  SignInError,
} from "./hosted-sign-in";
import { deleteSecret, NOTHING_KEPT, onSecretChange, readSecret, writeSecret } from "./secrets";
import { type Identity, whoAmI } from "./who-am-i";

export type { Identity } from "./who-am-i";

/** The answer of a sign-in step; the error is written for the person. */
export type SignInAnswer = { readonly ok: true } | { readonly ok: false; readonly error: string };

const PAT_PATTERN = /^(zendrel|orvane|orv)_(pat|sa)_[A-Za-z0-9_-]{16,}$/;
const PAT_SECRET_NAME = "pat";
const RECOVERY_COUNTS_MS = 5000;

/** The personal access token in use, if it is one that signed in. */
let tokenInUse: string | undefined;
let identity: Identity | undefined;
let problem: string | undefined;
let recovery: Promise<boolean> | undefined;
const listeners = new Set<(identity: Identity | undefined) => void>();
const beforeSignOut = new Set<() => Promise<void>>();

export function currentIdentity(): Identity | undefined {
  return identity;
}

/** Why nobody is signed in, when that is not simply so. */
export function identityProblem(): string | undefined {
  return identity ? undefined : problem;
}

export function onIdentityChange(listener: (identity: Identity | undefined) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Runs a step at each sign-out, before the credential is gone. */
export function onBeforeSignOut(step: () => Promise<void>): () => void {
  beforeSignOut.add(step);
  return () => beforeSignOut.delete(step);
}

/** The bearer for calls to the platform. */
export async function getToken(): Promise<string | undefined> {
  return tokenInUse ?? (await hostedSession())?.access_token;
}

/** Finds out at start who is signed in: by a kept token, else by a session of the sign-in service. */
export async function restoreIdentity(): Promise<Identity | undefined> {
  const kept = await readToken();
  try {
    if (kept) {
      tokenInUse = kept;
      identity = await whoAmI(kept);
      if (!identity) await forgetToken();
    } else {
      const session = await hostedSession();
      identity = session && (await whoAmI(session.access_token));
    }
  } catch (failure) {
    identity = undefined;
    problem = messageOf(failure, "Orvane is unreachable right now");
  }
  onHostedSessionChange(followOtherTabs);
  onSecretChange(PAT_SECRET_NAME, followOtherTabs);
  notifyIdentity();
  return identity;
}

export async function signInWithPat(text: string): Promise<SignInAnswer> {
  const token = text.trim();
  if (!PAT_PATTERN.test(token)) return refusal("That does not look like a Orvane personal access token");
  let found: Identity | undefined;
  try {
    found = await whoAmI(token);
  } catch (failure) {
    return refusal(messageOf(failure, "Orvane is unreachable right now"));
  }
  if (!found) return refusal("Orvane rejected that token");
  if (!(await writeSecret(PAT_SECRET_NAME, token))) return refusal(NOTHING_KEPT);
  tokenInUse = token;
  identity = found;
  problem = undefined;
  notifyIdentity();
  return { ok: true };
}

/** Takes over the session that a hosted sign-in has just begun. It replaces a sign-in by token. */
export async function adoptHostedSession(): Promise<SignInAnswer> {
  try {
    const session = await hostedSession();
    identity = session && (await whoAmI(session.access_token));
  } catch (failure) {
    identity = undefined;
    return refusal(messageOf(failure, "Orvane is unreachable right now"));
  }
  if (!identity) {
    await endHostedSession();
    return refusal("Orvane has no account for that email yet. Create one first, then sign in here.");
  }
  if (tokenInUse) await forgetToken();
  problem = undefined;
  notifyIdentity();
  return { ok: true };
}

/**
 * Renews a session that the platform has refused, and answers whether that worked. Calls refused together share one
 * renewal. A token, or a session that the sign-in service refuses too, is signed out.
 */
export function recoverAuth(): Promise<boolean> {
  if (recovery) return recovery;
  const attempt = renewOrSignOut().finally(() => {
    setTimeout(() => {
      if (recovery === attempt) recovery = undefined;
    }, RECOVERY_COUNTS_MS);
  });
  recovery = attempt;
  return attempt;
}

export async function signOut(): Promise<void> {
  for (const step of [...beforeSignOut]) await step().catch(() => {});
  desktopBridge()
    ?.localComputer?.halt("Signed out of Orvane")
    .catch(() => {});
  identity = undefined;
  problem = undefined;
  await forgetToken();
  await endHostedSession();
  notifyIdentity();
}

async function renewOrSignOut(): Promise<boolean> {
  try {
    if (!tokenInUse && (await refreshHostedSession())) return true;
  } catch (failure) {
    // Without a connection nobody is signed out: the next call may find the way again.
    if (!(failure instanceof SignInError && failure.isRefusal)) return false;
  }
  await signOut();
  return false;
}

/** Another tab has signed out, or signed in as somebody else: this page must not go on under the old name. */
async function followOtherTabs(): Promise<void> {
  if (!identity) return;
  const isSameToken = (await readToken()) === tokenInUse;
  const isStillSignedIn = isSameToken && (tokenInUse || (await hostedSession())?.user.id === identity?.userId);
  if (isStillSignedIn || !identity) return;
  tokenInUse = undefined;
  identity = undefined;
  notifyIdentity();
}

/** The personal access token that this browser keeps. */
async function readToken(): Promise<string | undefined> {
  const kept = await readSecret(PAT_SECRET_NAME);
  return kept && PAT_PATTERN.test(kept) ? kept : undefined;
}

async function forgetToken(): Promise<void> {
  tokenInUse = undefined;
  await deleteSecret(PAT_SECRET_NAME);
}

function notifyIdentity(): void {
  for (const listener of [...listeners]) listener(identity);
}

function refusal(error: string): SignInAnswer {
  return { ok: false, error };
}

function messageOf(failure: unknown, otherwise: string): string {
  return (failure instanceof Error && failure.message.trim()) || otherwise;
}
