import { randomBytes } from "node:crypto";
import { linkSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, join } from "node:path";
import { type Keyring, systemKeyring } from "./keyring";

const KEY_BYTES = 32;

/** Stands in the key file when the key itself is in the keyring. */
const IN_KEYRING = "keyring";

/**
 * The key of this person on this computer, made when it is first needed: in the system's keyring, and where there is
 * none, in a file of the person's own that lies apart from what it encrypts. Once made it stays where it is, so that a
 * keyring which is away for a day does not cost what was encrypted with it.
 */
export async function personKey(file = keyFile(), keyring: Keyring | null = systemKeyring()): Promise<Buffer> {
  const known = readKeyFile(file);
  if (known === IN_KEYRING) return keyFromKeyring(keyring);
  const key = asKey(known);
  if (key) return key;
  // A file that holds no key would keep the person from having one ever again.
  if (known !== undefined) renameSync(file, `${file}.damaged-${Date.now()}`);
  const isInKeyring = await keepInKeyring(keyring);
  try {
    writeOnce(file, isInKeyring ? IN_KEYRING : newKey());
  } catch (problem) {
    // Another start of the app may have been first.
    if ((problem as NodeJS.ErrnoException).code !== "EEXIST") throw problem;
  }
  return personKey(file, keyring);
}

async function keyFromKeyring(keyring: Keyring | null): Promise<Buffer> {
  const key = asKey(await keyring?.read().catch(() => undefined));
  if (!key) throw new Error("Your keyring does not hold Orvane's key right now");
  return key;
}

async function keepInKeyring(keyring: Keyring | null): Promise<boolean> {
  try {
    if (keyring && !(await keyring.read())) await keyring.keep(newKey());
    return Boolean(await keyring?.read());
  } catch {
    return false;
  }
}

function newKey(): string {
  return randomBytes(KEY_BYTES).toString("base64");
}

function asKey(text: string | undefined): Buffer | undefined {
  const key = Buffer.from(text ?? "", "base64");
  return key.length === KEY_BYTES ? key : undefined;
}

function readKeyFile(file: string): string | undefined {
  try {
    return readFileSync(file, "utf8").trim();
  } catch (problem) {
    if ((problem as NodeJS.ErrnoException).code === "ENOENT") return undefined;
    throw problem;
  }
}

/** Whole or not at all, and never over another. */
function writeOnce(file: string, text: string): void {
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
