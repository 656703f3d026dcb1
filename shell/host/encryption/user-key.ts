import { randomBytes } from "node:crypto";
import { linkSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, join } from "node:path";
import { reasonOf } from "@shared/errors/reason";
import { type Keyring, systemKeyring } from "./keyring";

const KEY_BYTES = 32;

/** The content of the key file if the key itself is in the system keyring. */
const IN_KEYRING = "keyring";

export interface UserKey {
  readonly key: Buffer;
  /** Whether this new key replaces one that was lost. Whatever was encrypted with the lost key cannot be decrypted. */
  readonly isReplacement: boolean;
}

/**
 * Returns the user's encryption key, creating it on first use: in the system keyring or, without one, in a private file
 * outside the data folder. The key never moves afterwards, so a temporarily unavailable keyring loses no secrets. It is
 * replaced only if its file was damaged or the keyring was reset.
 */
export async function userKey(file = keyFile(), keyring: Keyring | null = systemKeyring()): Promise<UserKey> {
  const known = readKeyFile(file);
  const key = known === IN_KEYRING ? await keyFromKeyring(keyring) : decodeKey(known);
  if (key) return { key, isReplacement: false };
  // Rename the file of a lost key, because `createFile` never replaces an existing file.
  if (known !== undefined) renameSync(file, `${file}.damaged-${Date.now()}`);
  const isInKeyring = await storeInKeyring(keyring);
  try {
    createFile(file, isInKeyring ? IN_KEYRING : newKey());
  } catch (error) {
    // Another instance of the app may have created the key first.
    if ((error as NodeJS.ErrnoException).code !== "EEXIST") throw error;
  }
  return { ...(await userKey(file, keyring)), isReplacement: known !== undefined };
}

/** Resolves to undefined if the keyring was reset. Rejects if it is locked or missing. */
async function keyFromKeyring(keyring: Keyring | null): Promise<Buffer | undefined> {
  const stored = await keyring?.read().catch((error) => {
    throw new Error(`Your keyring can't be read (${error.message}). Unlock it, then try again.`);
  });
  const key = decodeKey(stored);
  if (!key && (stored !== undefined || !keyring)) throw new Error("Your keyring does not hold Orvane's key right now");
  return key;
}

async function storeInKeyring(keyring: Keyring | null): Promise<boolean> {
  try {
    if (keyring && !(await keyring.read())) await keyring.store(newKey());
    return Boolean(await keyring?.read());
  } catch (error) {
    console.warn(`[secrets] the keyring can't be used, so the key is kept in a private file: ${reasonOf(error)}`);
    return false;
  }
}

function newKey(): string {
  return randomBytes(KEY_BYTES).toString("base64");
}

function decodeKey(text: string | undefined): Buffer | undefined {
  const key = Buffer.from(text ?? "", "base64");
  return key.length === KEY_BYTES ? key : undefined;
}

function readKeyFile(file: string): string | undefined {
  try {
    return readFileSync(file, "utf8").trim();
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return undefined;
    throw error;
  }
}

/** Creates the file atomically; fails with EEXIST rather than overwriting. */
function createFile(file: string, text: string): void {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  const draft = `${file}.${process.pid}`;
  writeFileSync(draft, text, { mode: 0o600, flush: true });
  try {
    linkSync(draft, file);
  } finally {
    rmSync(draft, { force: true });
  }
}

function keyFile(): string {
  if (process.platform === "darwin") return join(homedir(), "Library/Preferences/orvane.key");
  if (process.platform === "win32") return join(process.env.LOCALAPPDATA ?? homedir(), "orvane.key");
  return join(process.env.XDG_CONFIG_HOME || join(homedir(), ".config"), "orvane", "key");
}
