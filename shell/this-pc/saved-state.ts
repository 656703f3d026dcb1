import { mkdirSync, renameSync } from "node:fs";
import { join } from "node:path";
import { reasonOf } from "@shared/errors/reason";
import { writeFileAtomically, writeFileOnFullDisk } from "@shared/files/atomic-write";
import { readTextIfExists } from "@shared/files/read-text";
import { z } from "zod";

const texts = z
  .array(z.unknown())
  .catch([])
  .transform((values) => values.filter((value) => typeof value === "string"));
const text = z.string().optional().catch(undefined);
const flag = z.boolean().optional().catch(undefined);

const pairing = {
  /** This computer's id at the platform's tunnel service. */
  tunnelId: text,
  apiUrl: text,
  deviceName: text,
};

const savedSchema = z.object({
  ...pairing,
  /** The approved folders. */
  folders: texts,
  zoravarControl: flag,
  fastMode: flag,
  keepAwake: flag,
  defaults: z.object({ browser: text, editor: text, terminal: text }).optional().catch(undefined),
  threadFolders: z.record(z.string(), texts).optional().catch(undefined),
  /** The account for which this computer was last paired. Missing in files from before accounts were separated. */
  userId: text,
  /** The account whose website sign-ins are stored directly in the data folder; see `browserRoot`. */
  firstUserId: text,
  /** The approved folders of other accounts, by user id. */
  foldersOfOthers: z.record(z.string(), texts).optional().catch(undefined),
  /** The pairings of other accounts, by user id. Their threads refer to this computer by the pairing's id. */
  pairingsOfOthers: z.record(z.string(), z.object(pairing)).optional().catch(undefined),
  /**
   * The reason of a stop that persists across restarts: after a sign-out, nothing runs until a signed-in user resumes.
   */
  halted: text,
});

const FAST_SECRET = "local-computer.fast-key";
const TOKEN_SECRET = "local-computer.token";

export type Saved = z.infer<typeof savedSchema>;

interface SaveOptions {
  /**
   * Whether to save also on a full disk, for changes that stop bots. A crash that damages the file meanwhile ends the
   * pairing, so bots can't use this computer then either.
   */
  readonly isUrgent?: boolean;
}

/** The user's settings for bots on this computer, stored in one file in the data folder. */
export class SavedState {
  readonly #folder: string;
  #saved: Saved;

  constructor(folder: string) {
    this.#folder = folder;
    this.#saved = readSaved(this.#file);
  }

  get current(): Saved {
    return this.#saved;
  }

  /** Changes some fields. If the file cannot be written, keeps the old values and throws. */
  change(change: Partial<Saved>, options?: SaveOptions): void {
    this.saveState({ ...this.#saved, ...change }, options);
  }

  /**
   * Switches to another account. Moves the previous account's pairing and approved folders aside, so that they do not
   * apply to the new account's bots.
   */
  switchAccount(userId: string): void {
    const { userId: owner = userId, firstUserId = owner, folders, foldersOfOthers, pairingsOfOthers } = this.#saved;
    if (owner === userId) {
      this.change({ userId, firstUserId });
      return;
    }
    const { [userId]: ownFolders = [], ...otherFolders } = foldersOfOthers ?? {};
    const { [userId]: ownPairing, ...otherPairings } = pairingsOfOthers ?? {};
    const { tunnelId, apiUrl, deviceName } = this.#saved;
    this.change({
      ...{ userId, firstUserId, folders: ownFolders, foldersOfOthers: { ...otherFolders, [owner]: folders } },
      ...{ tunnelId: ownPairing?.tunnelId, apiUrl: ownPairing?.apiUrl, deviceName: ownPairing?.deviceName },
      pairingsOfOthers: { ...otherPairings, [owner]: { tunnelId, apiUrl, deviceName } },
    });
  }

  /**
   * The name under which an account's token for the tunnel service is stored; by default that of the current account.
   */
  tokenSecret(userId = this.#saved.userId): string {
    const { userId: owner = userId, firstUserId = owner } = this.#saved;
    return userId === firstUserId ? TOKEN_SECRET : `${TOKEN_SECRET}.${userId}`;
  }

  /** The name under which the account's key for fast mode is stored. */
  get fastSecret(): string {
    const { userId, firstUserId } = this.#saved;
    return userId === firstUserId ? FAST_SECRET : `${FAST_SECRET}.${userId}`;
  }

  /** The folder with the website sign-ins of the bots' browsers. */
  get browserRoot(): string {
    const { userId, firstUserId } = this.#saved;
    return userId === firstUserId ? this.#folder : join(this.#folder, "accounts", String(userId));
  }

  saveState(saved: Saved, { isUrgent = false }: SaveOptions = {}): void {
    mkdirSync(this.#folder, { recursive: true });
    if (isUrgent) writeFileOnFullDisk(this.#file, JSON.stringify(saved));
    else writeFileAtomically(this.#file, JSON.stringify(saved, undefined, 2));
    this.#saved = saved;
  }

  get #file(): string {
    return join(this.#folder, "local-computer.json");
  }
}

function readSaved(file: string): Saved {
  try {
    const text = readTextIfExists(file);
    if (text !== undefined) return savedSchema.parse(JSON.parse(text));
  } catch (error) {
    // Move the damaged file aside instead of overwriting it, so that it can be recovered manually.
    const aside = `${file}.damaged-${Date.now()}`;
    renameSync(file, aside);
    console.warn(`[local-computer] the approved folders and other choices are now in ${aside}: ${reasonOf(error)}`);
  }
  return { folders: [] };
}
