import { clearTabStorage, readText, removeText, storedNames, writeText } from "./local-storage";
import { type DatabaseName, isUserDatabase, ownerOfKey, type StoredKey } from "./stored-keys";

/**
 * The localStorage key for the id of the account that signed in last. Each account's data is kept separately. The last
 * account uses the plain localStorage keys; those of all other accounts end with their user id. Database names end with
 * the user id, except for the account in `PLAIN_DATABASES_OWNER`.
 */
const SYNC_OWNER_KEY: StoredKey = "orvanebot.sync.owner.v1";
/**
 * The key for the id of the account whose databases have plain names, which an earlier version gave them. An empty
 * string means that no account has any. Without an entry, they belong to the account that signed in last.
 */
const PLAIN_DATABASES_OWNER: StoredKey = "orvanebot.databases.owner.v1";

/** Matches a localStorage key of another account, which ends with its user id. */
const SET_ASIDE = /:[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

/** The id of the user that this page belongs to. Another tab may have signed in as someone else since. */
let pageUserId: string | undefined;

/**
 * Makes storage access use this user's data. Call it before reading any user data. Returns false if the new owner could
 * not be stored.
 */
export function claimBrowserForUser(userId: string): boolean {
  pageUserId = userId;
  const owner = readText(SYNC_OWNER_KEY);
  if (readText(PLAIN_DATABASES_OWNER) === undefined) writeText(PLAIN_DATABASES_OWNER, owner ?? "");
  if (owner === userId) return true;
  if (owner) {
    deleteSessionData();
    // If storage is full, the earlier account keeps the plain keys, and `nameOfKey` returns suffixed keys for this one.
    if (!swapUserData(owner, userId)) return true;
  }
  return writeText(SYNC_OWNER_KEY, userId);
}

/** The id of the account that signed in last in this browser, even if it has signed out since. */
export function lastUserId(): string | undefined {
  return readText(SYNC_OWNER_KEY);
}

/** Deletes the data that must not outlive the sign-in. */
export function deleteSessionData(): void {
  for (const name of storedNames()) if (ownerOfKey(name) === "session") removeText(name);
  clearTabStorage();
}

/** The name under which the key is stored for this page's user. */
export function nameOfKey(key: StoredKey): string {
  if (pageUserId === undefined || ownerOfKey(key) !== "user") return key;
  return (readText(SYNC_OWNER_KEY) ?? pageUserId) === pageUserId ? key : keyForUser(key, pageUserId);
}

export function nameOfDatabase(database: DatabaseName): string {
  const userId = pageUserId ?? readText(SYNC_OWNER_KEY);
  if (userId === undefined || !isUserDatabase(database)) return database;
  const hasPlainNames = userId === (readText(PLAIN_DATABASES_OWNER) ?? readText(SYNC_OWNER_KEY));
  return hasPlainNames ? database : keyForUser(database, userId);
}

/** The plain names of all user keys that have data, either for the last account or for this user. */
function userKeys(userId: string): ReadonlySet<string> {
  const ending = keyForUser("", userId);
  const keys = storedNames().flatMap((name) => {
    if (name.endsWith(ending)) return name.slice(0, -ending.length);
    return ownerOfKey(name) === "user" && !SET_ASIDE.test(name) ? name : [];
  });
  return new Set(keys.filter((key) => ownerOfKey(key) === "user"));
}

/**
 * Gives the plain keys to another user: renames the data of `from` to suffixed keys, and that of `to` to plain ones.
 * Returns false and changes nothing if storage is too full for the longer names.
 */
function swapUserData(from: string, to: string): boolean {
  const keys = [...userKeys(to)];
  const names = keys.flatMap((key) => [key, keyForUser(key, from), keyForUser(key, to)]);
  const before = names.map((name) => [name, readText(name)] as const);
  const after = keys.flatMap((key) => [
    [keyForUser(key, from), readText(key)] as const,
    [key, readText(keyForUser(key, to))] as const,
  ]);
  if (replaceTexts(names, after)) return true;
  replaceTexts(names, before);
  return false;
}

/**
 * Replaces entries, removing the old ones first, because storage may not have room for both. Returns false if it is
 * full.
 */
function replaceTexts(names: readonly string[], texts: readonly (readonly [string, string | undefined])[]): boolean {
  for (const name of names) removeText(name);
  return texts.every(([name, text]) => text === undefined || writeText(name, text));
}

function keyForUser(name: string, userId: string): string {
  return `${name}:${userId}`;
}
