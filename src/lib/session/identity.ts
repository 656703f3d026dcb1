import { ignored } from "@shared/errors/ignored";
import { desktopBridge } from "@/lib/bridge/bridge";
import { claimBrowserForUser, deleteSessionData, lastUserId } from "@/lib/storage/browser-owner";
import { clearTabStorage, readText, writeText } from "@/lib/storage/local-storage";
import type { StoredKey } from "@/lib/storage/stored-keys";
import {
  hasHostedSession,
  hostedLocalSignOut,
  hostedSession,
  notifyOtherTabs,
  onChangeInOtherTab,
  onHostedSessionChange,
  refreshHostedSession,
  SignInError,
} from "./hosted-sign-in";
import { deleteSecret, readSecret, sharedDatabase, storageProblem, writeSecret } from "./secrets";
import { type Identity, whoAmI } from "./who-am-i";

export type { Identity } from "./who-am-i";

/** The result of a sign-in step. The error is user-facing. */
export type SignInResult = { readonly ok: true } | { readonly ok: false; readonly error: string };

const PAT_PATTERN = /^(zendrel|orvane|orv)_(pat|sa)_[A-Za-z0-9_-]{16,}$/;
const PAT_SECRET_NAME = "pat";
const RECOVERY_REUSE_MS = 5000;
/**
 * The key that is set during a sign-out, which can take seconds. If the user closes the page meanwhile, the next page
 * load completes the sign-out.
 */
const SIGNING_OUT: StoredKey = "orvanebot.signing-out.v1";

/** The personal access token, if the user signed in with one. */
let tokenInUse: string | undefined;
/** The user of the hosted session with which this page signed in, by their id in the sign-in service. */
let hostedUserId: string | undefined;
let identity: Identity | undefined;
let restoreError: string | undefined;
let restoration: Promise<Identity | undefined> | undefined;
let recovery: Promise<boolean> | undefined;
const listeners = new Set<(identity: Identity | undefined) => void>();
const beforeSignOut = new Set<SignOutStep>();

export function currentIdentity(): Identity | undefined {
  return identity;
}

/** The error that prevented restoring the identity, if any. */
export function identityProblem(): string | undefined {
  return identity ? undefined : restoreError;
}

export function onIdentityChange(listener: (identity: Identity | undefined) => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Calls the listener when another tab signs in or out, with whether this browser now has a sign-in. */
export function onSignInElsewhere(listener: (isSignedIn: boolean) => void): () => void {
  return onChangeInOtherTab(async () => {
    listener((await readToken()) !== undefined || (await hasHostedSession()));
  });
}

/**
 * A step that runs at sign-out. `isRejected` means that the platform no longer accepts the credential. The step must
 * then not wait for a platform request, because that may be waiting for the sign-out.
 */
type SignOutStep = (isRejected: boolean) => Promise<void>;

/** Registers a step that runs at each sign-out, while the credential is still stored. */
export function onBeforeSignOut(step: SignOutStep): () => void {
  beforeSignOut.add(step);
  return () => beforeSignOut.delete(step);
}

/**
 * The access token for platform requests; undefined if nobody is signed in. If the sign-in service has ended the
 * session, or another tab has signed in as somebody else, returns undefined and signs out this page's user.
 */
export async function getToken(): Promise<string | undefined> {
  if (tokenInUse) return tokenInUse;
  const session = await hostedSession();
  if (session && session.user.id === hostedUserId) return session.access_token;
  // Without an identity, the page is already signed out and may only be waiting for its reload.
  if (identity) void (session ? syncWithOtherTabs() : recoverAuth());
  return undefined;
}

/** Resolves once the platform has confirmed who is signed in. Rejects while it is unreachable. */
export async function confirmPlatformReachable(): Promise<true> {
  await whoAmI((await getToken()) ?? "");
  return true;
}

/** Reloads the user's accounts: joining or leaving a team changes them during a session. */
export async function refreshAccounts(): Promise<void> {
  const token = await getToken();
  const found = token && (await whoAmI(token));
  if (found && found.userId === identity?.userId) identity = found;
}

/** Restores the identity at startup from a stored token, or else from a hosted session. */
export function restoreIdentity(): Promise<Identity | undefined> {
  restoration = restoreStoredIdentity();
  return restoration;
}

/** Resolves once it is known whether somebody is signed in. Before that, platform requests fail. */
export async function identityRestored(): Promise<void> {
  await restoration;
}

async function restoreStoredIdentity(): Promise<Identity | undefined> {
  if (readText(SIGNING_OUT) !== undefined) await performSignOut(true);
  const stored = await readToken();
  let wasSignedIn = stored !== undefined;
  try {
    if (stored) {
      tokenInUse = stored;
      identity = await whoAmI(stored);
    } else {
      wasSignedIn = await hasHostedSession();
      identity = await hostedIdentity();
    }
  } catch (failure) {
    identity = undefined;
    if (!isRejection(failure)) restoreError = errorMessageOr(failure, "Orvane is unreachable right now");
  }
  if (wasSignedIn && !identity && !restoreError) await performSignOut(true);
  onHostedSessionChange(syncWithOtherTabs);
  notifyIdentity();
  return identity;
}

export async function signInWithPat(text: string): Promise<SignInResult> {
  const token = text.trim();
  if (!PAT_PATTERN.test(token)) return failedResult("That does not look like an Orvane personal access token");
  let found: Identity | undefined;
  try {
    found = await whoAmI(token);
  } catch (failure) {
    return failedResult(errorMessageOr(failure, "Orvane is unreachable right now"));
  }
  if (!found) return failedResult("Orvane rejected that token");
  if (!(await writeSecret(PAT_SECRET_NAME, token, sharedDatabase))) return failedResult(storageProblem());
  notifyOtherTabs();
  await endFormerSignIn(found.userId);
  tokenInUse = token;
  identity = found;
  restoreError = undefined;
  notifyIdentity();
  return { ok: true };
}

/** Signs in with the session that a hosted sign-in has just created. It replaces a sign-in by token. */
export async function adoptHostedSession(): Promise<SignInResult> {
  try {
    const session = await hostedSession();
    hostedUserId = session?.user.id;
    identity = session && (await whoAmI(session.access_token));
  } catch (failure) {
    identity = undefined;
    return failedResult(errorMessageOr(failure, "Orvane is unreachable right now"));
  }
  if (!identity) {
    await hostedLocalSignOut();
    return failedResult("Orvane has no account for that email yet. Create one first, then sign in here.");
  }
  await endFormerSignIn(identity.userId);
  if (tokenInUse) await clearToken();
  restoreError = undefined;
  notifyIdentity();
  return { ok: true };
}

/**
 * Refreshes a session that the platform rejected, and returns whether that worked. Concurrent callers share one
 * attempt. Signs out if the credential is a token or the sign-in service rejects the session too.
 */
export function recoverAuth(): Promise<boolean> {
  if (recovery) return recovery;
  const attempt = renewOrSignOut().finally(() => {
    setTimeout(() => {
      if (recovery === attempt) recovery = undefined;
    }, RECOVERY_REUSE_MS);
  });
  recovery = attempt;
  return attempt;
}

export async function signOut(isRejected = false): Promise<void> {
  await performSignOut(isRejected);
  notifyIdentity();
}

/**
 * Runs the sign-out steps for the last user if somebody else signs in. The last user may not have signed out: the app
 * also shows the sign-in screen if the platform was unreachable or the keyring locked at the start.
 */
async function endFormerSignIn(userId: string): Promise<void> {
  if ((lastUserId() ?? userId) !== userId) await runSignOutSteps(true);
}

async function performSignOut(isRejected: boolean): Promise<void> {
  writeText(SIGNING_OUT, "true");
  await runSignOutSteps(isRejected);
  identity = undefined;
  restoreError = undefined;
  deleteSessionData();
  await clearToken();
  await hostedLocalSignOut();
}

async function runSignOutSteps(isRejected: boolean): Promise<void> {
  for (const step of [...beforeSignOut])
    await step(isRejected).catch(ignored("a failed step must not prevent the sign-out"));
  desktopBridge()
    ?.localComputer?.halt("Signed out of Orvane")
    .catch(ignored("the sign-out must not depend on the shell"));
}

/** The user of the hosted session. Refreshes the session first if its access token was rejected. */
async function hostedIdentity(): Promise<Identity | undefined> {
  const session = await hostedSession();
  hostedUserId = session?.user.id;
  const found = session && (await whoAmI(session.access_token));
  if (!session || found) return found;
  const renewed = await refreshHostedSession(session);
  return renewed && whoAmI(renewed.access_token);
}

async function renewOrSignOut(): Promise<boolean> {
  if (!tokenInUse && !(await hasHostedSession())) {
    // Another tab has signed out, or the session cannot be read at the moment. Delete nothing in either case.
    await syncWithOtherTabs();
    return false;
  }
  try {
    if (!tokenInUse && (await refreshHostedSession())) return true;
  } catch (failure) {
    // A network error does not sign the user out: a later request may succeed.
    if (!isRejection(failure)) return false;
  }
  await signOut(true);
  return false;
}

/** Clears this page's identity if another tab has signed out or signed in as a different user. */
async function syncWithOtherTabs(): Promise<void> {
  if (!identity) return;
  const isSameToken = (await readToken()) === tokenInUse;
  const isStillSignedIn = isSameToken && (tokenInUse || (await hostedSession())?.user.id === hostedUserId);
  if (isStillSignedIn || !identity) return;
  clearTabStorage();
  tokenInUse = undefined;
  identity = undefined;
  notifyIdentity();
}

/** The stored personal access token, if it is well-formed. */
async function readToken(): Promise<string | undefined> {
  const stored = await readSecret(PAT_SECRET_NAME, sharedDatabase);
  return stored && PAT_PATTERN.test(stored) ? stored : undefined;
}

async function clearToken(): Promise<void> {
  tokenInUse = undefined;
  await deleteSecret(PAT_SECRET_NAME, sharedDatabase);
  notifyOtherTabs();
}

function isRejection(failure: unknown): boolean {
  return failure instanceof SignInError && failure.isRejection;
}

function notifyIdentity(): void {
  if (identity) claimBrowserForUser(identity.userId);
  for (const listener of [...listeners]) listener(identity);
}

function failedResult(error: string): SignInResult {
  return { ok: false, error };
}

function errorMessageOr(failure: unknown, fallback: string): string {
  return (failure instanceof Error && failure.message.trim()) || fallback;
}
