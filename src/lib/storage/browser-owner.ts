import { readText, removeText, storedNames, writeText } from "./local-storage";
import { type DatabaseName, isUserDatabase, ownerOfKey, type StoredKey } from "./stored-keys";

/**
 * Separates the data of the accounts that use this browser, so that nobody gets someone else's and nothing unsent or
 * unsynced is lost. In localStorage, the account that signed in last has the plain keys; those of the others are set
 * aside under their user id. The databases do not move: those of the first account have the plain names.
 */
const OWNER: StoredKey = "orvanebot.sync.owner.v1";
const FIRST_OWNER: StoredKey = "orvanebot.databases.owner.v1";

/** A key that is set aside ends with a user id. */
const SET_ASIDE = /:[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

/** The account of this page. Another tab may have signed in as someone else since. */
let pageUserId: string | undefined;

/**
 * Makes the storage hold this user's data. Call it before anything of the user is read. Returns whether the new owner
 * could be stored.
 */
export function claimBrowser(userId: string): boolean {
  pageUserId = userId;
  const owner = readText(OWNER);
  if (readText(FIRST_OWNER) === undefined) writeText(FIRST_OWNER, owner ?? userId);
  if (owner === userId) return true;
  if (owner) {
    forgetSession();
    for (const key of userKeys(userId)) swapUserData(key, owner, userId);
  }
  return writeText(OWNER, userId);
}

/** Deletes what must not outlive the sign-in. */
export function forgetSession(): void {
  for (const name of storedNames()) if (ownerOfKey(name) === "session") removeText(name);
}

/** The name under which this page's user has the key. */
export function nameOfKey(key: StoredKey): string {
  if (pageUserId === undefined || ownerOfKey(key) !== "user") return key;
  return (readText(OWNER) ?? pageUserId) === pageUserId ? key : setAside(key, pageUserId);
}

export function nameOfDatabase(database: DatabaseName): string {
  const userId = pageUserId ?? readText(OWNER);
  const isFirst = userId === undefined || userId === (readText(FIRST_OWNER) ?? userId);
  return isFirst || !isUserDatabase(database) ? database : setAside(database, userId);
}

/** The keys that hold something now, or that this user left here. */
function userKeys(userId: string): ReadonlySet<string> {
  const ending = setAside("", userId);
  const keys = storedNames().flatMap((name) => {
    if (name.endsWith(ending)) return name.slice(0, -ending.length);
    return ownerOfKey(name) === "user" && !SET_ASIDE.test(name) ? name : [];
  });
  return new Set(keys.filter((key) => ownerOfKey(key) === "user"));
}

/** Swaps one key's data between users. Removes before writing, because storage may not have room for both copies. */
function swapUserData(key: string, from: string, to: string): void {
  const theirs = readText(key);
  const own = readText(setAside(key, to));
  removeText(key);
  removeText(setAside(key, to));
  if (theirs !== undefined) writeText(setAside(key, from), theirs);
  if (own !== undefined) writeText(key, own);
}

function setAside(name: string, userId: string): string {
  return `${name}:${userId}`;
}
