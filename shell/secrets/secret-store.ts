import { existsSync, mkdirSync, renameSync } from "node:fs";
import { join } from "node:path";
import { reasonOf } from "@shared/errors/reason";
import { writeFileAtomically, writeFileOnFullDisk } from "@shared/files/atomic-write";
import { readTextIfExists } from "@shared/files/read-text";
import { isRecord } from "@shared/values/is-record";
import { type Encryption, encryptionWith } from "../host/encryption/encryption";
import { type UserKey, userKey } from "../host/encryption/user-key";

const SECRET_NAME = /^[A-Za-z][A-Za-z0-9_.-]{0,63}$/;

type Stored = Readonly<Record<string, unknown>>;

/**
 * The desktop app's secrets, encrypted with the user's key in one file in the data folder. Names are case-sensitive.
 */
export class SecretStore {
  readonly #folder: string;
  readonly #file: string;
  readonly #onLost: () => void;
  readonly #findKey: () => Promise<UserKey>;
  #encryption: Promise<Encryption> | undefined;
  #isLocked = false;

  /** `onLost` is called when the user's key was lost and the stored secrets with it. */
  constructor(folder: string, onLost: () => void, findKey = () => userKey()) {
    this.#folder = folder;
    this.#file = join(folder, "secrets.json");
    this.#onLost = onLost;
    this.#findKey = findKey;
  }

  /**
   * Whether the last attempt to read the user's key failed. Until one succeeds, `get` returns null for stored secrets
   * too.
   */
  get isLocked(): boolean {
    return this.#isLocked;
  }

  /** Never rejects: a secret that cannot be read or decrypted yields null. */
  async get(name: unknown): Promise<string | null> {
    try {
      const encrypted = isSecretName(name) && this.#read()[name];
      if (typeof encrypted !== "string") return null;
      return (await this.#open()).decrypt(Buffer.from(encrypted, "base64"));
    } catch (error) {
      console.warn(`[secrets] ${name} is stored, but can't be read: ${reasonOf(error)}`);
      return null;
    }
  }

  async set(name: unknown, value: unknown): Promise<void> {
    if (!isSecretName(name)) throw new Error("Invalid secret name");
    if (typeof value !== "string") throw new Error("Secret must be a string");
    const encrypted = (await this.#open()).encrypt(value).toString("base64");
    const stored = this.#readForWriting();
    const former = stored[name];
    const room = typeof former === "string" ? former.length : 0;
    // Pad a shorter value to the length of the old one, which decoding ignores. The other secrets then keep their
    // positions in the file, so they survive a power failure while the file is overwritten on a full disk.
    const json = JSON.stringify({ ...stored, [name]: encrypted.padEnd(room) });
    // Store a refreshed session even if the disk is full, because using the former one again would sign the user out.
    // Overwrite the file in place only if the new text is not longer: it could otherwise be cut off, which would damage
    // the file.
    if (encrypted.length <= room) return writeFileOnFullDisk(this.#file, json);
    mkdirSync(this.#folder, { recursive: true, mode: 0o700 });
    writeFileAtomically(this.#file, json);
  }

  async delete(name: unknown): Promise<void> {
    if (!isSecretName(name)) return;
    const { [name]: _, ...others } = this.#readForWriting();
    // A sign-out must delete the sign-in also on a full disk.
    if (existsSync(this.#file)) writeFileOnFullDisk(this.#file, JSON.stringify(others));
  }

  names(): string[] {
    return Object.keys(this.#read());
  }

  /** Caches the key; a failed lookup is retried on the next call. */
  #open(): Promise<Encryption> {
    this.#encryption ??= this.#findKey()
      .then(({ key, isReplacement }) => {
        this.#isLocked = false;
        if (isReplacement) this.#discardLostSecrets();
        return encryptionWith(key);
      })
      .catch((error) => {
        this.#isLocked = true;
        this.#encryption = undefined;
        throw error;
      });
    return this.#encryption;
  }

  /** Moves the secrets of a lost key aside, so that their names are not listed although they can't be read. */
  #discardLostSecrets(): void {
    if (this.names().length === 0) return;
    renameSync(this.#file, `${this.#file}.lost-${Date.now()}`);
    this.#onLost();
  }

  #read(): Stored {
    const text = readTextIfExists(this.#file);
    return text === undefined ? {} : (parse(text) ?? {});
  }

  /** Moves a corrupt file aside rather than overwriting it, so that it can still be recovered by hand. */
  #readForWriting(): Stored {
    const text = readTextIfExists(this.#file);
    const stored = text === undefined ? {} : parse(text);
    if (!stored) renameSync(this.#file, `${this.#file}.damaged-${Date.now()}`);
    return stored ?? {};
  }
}

function isSecretName(name: unknown): name is string {
  return typeof name === "string" && SECRET_NAME.test(name);
}

function parse(text: string): Stored | undefined {
  try {
    const value: unknown = JSON.parse(text);
    return isRecord(value) ? { ...value } : undefined;
  } catch {
    return undefined;
  }
}
