import { readText, removeText, storedNames, writeText } from "./local-storage";
import { type DatabaseName, isUserDatabase, ownerOfKey, type StoredKey } from "./stored-keys";

/**
 * Separates the data of the accounts that use this browser, so that nobody gets someone else's and nothing unsent or
 * unsynced is lost. In localStorage, the account that signed in last has the plain keys; those of the others are set
 * aside under their user id. Databases do not move: their names end with the user id.
 */
const OWNER: StoredKey = "orvanebot.sync.owner.v1";
/**
 * The account whose databases have plain names because they are from an earlier version; empty if there is none. A new
 * browser has no such account: localStorage reaches the disk up to a minute late, so after a crash the plain names would
 * pass to whoever signs in next.
 */
const PLAIN_DATABASES_OWNER: StoredKey = "orvanebot.databases.owner.v1";

/** A key that is set aside ends with a user id. */
const SET_ASIDE = /:[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

/** The account of this page. Another tab may have signed in as someone else since. */
let pageUserId: string | undefined;

/**
 * Makes the storage hold this user's data. Call it before anything of the user is read. Returns false if the
 * new owner could not be stored.
 */
export function claimBrowser(userId: string): boolean {
  pageUserId = userId;
  const owner = readText(OWNER);
  if (readText(PLAIN_DATABASES_OWNER) === undefined) writeText(PLAIN_DATABASES_OWNER, owner ?? "");
  if (owner === userId) return true;
  if (owner) {
    forgetSession();
    // Otherwise the earlier account keeps the plain keys, and `nameOfKey` gives this one its own.
    if (!swapUserData(owner, userId)) return true;
  }
  return writeText(OWNER, userId);
}

/** Deletes the data that ends with the sign-in. */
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
  if (userId === undefined || !isUserDatabase(database)) return database;
  const hasPlainNames = userId === (readText(PLAIN_DATABASES_OWNER) ?? readText(OWNER));
  return hasPlainNames ? database : setAside(database, userId);
}

/** The names of the keys that hold data now, and of those that this user left here. */
function userKeys(userId: string): ReadonlySet<string> {
  const ending = setAside("", userId);
  const keys = storedNames().flatMap((name) => {
    if (name.endsWith(ending)) return name.slice(0, -ending.length);
    return ownerOfKey(name) === "user" && !SET_ASIDE.test(name) ? name : [];
  });
  return new Set(keys.filter((key) => ownerOfKey(key) === "user"));
}

/**
 * Swaps the data of two users. The names of what is set aside are longer, so it may not fit into a nearly full storage:
 * then this changes nothing and returns false.
 */
function swapUserData(from: string, to: string): boolean {
  const keys = [...userKeys(to)];
  const names = keys.flatMap((key) => [key, setAside(key, from), setAside(key, to)]);
  const before = names.map((name) => [name, readText(name)] as const);
  const after = keys.flatMap((key) => [
    [setAside(key, from), readText(key)] as const,
    [key, readText(setAside(key, to))] as const,
  ]);
  if (replaceTexts(names, after)) return true;
  replaceTexts(names, before);
  return false;
}

/** Removes before it writes, because storage may not have room for both. Returns false if it is full. */
function replaceTexts(names: readonly string[], texts: readonly (readonly [string, string | undefined])[]): boolean {
  for (const name of names) removeText(name);
  return texts.every(([name, text]) => text === undefined || writeText(name, text));
}

function setAside(name: string, userId: string): string {
  return `${name}:${userId}`;
}
