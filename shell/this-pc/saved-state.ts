import { mkdirSync, renameSync } from "node:fs";
import { join } from "node:path";
import { reasonOf } from "@shared/errors/reason";
import { writeFileAtomically } from "@shared/files/atomic-write";
import { readTextIfExists } from "@shared/files/read-text";
import { z } from "zod";

const texts = z
  .array(z.unknown())
  .catch([])
  .transform((values) => values.filter((value) => typeof value === "string"));
const text = z.string().optional().catch(undefined);
const flag = z.boolean().optional().catch(undefined);

const savedSchema = z.object({
  /** This computer's id at the platform's tunnel service. */
  tunnelId: text,
  apiUrl: text,
  deviceName: text,
  /** The approved folders. */
  folders: texts,
  zoravarControl: flag,
  fastMode: flag,
  keepAwake: flag,
  defaults: z.object({ browser: text, editor: text, terminal: text }).optional().catch(undefined),
  threadFolders: z.record(z.string(), texts).optional().catch(undefined),
  /** The account that this computer was last paired for; missing in files from before accounts were told apart. */
  userId: text,
  /** The account whose website sign-ins are in the data folder itself; see `browserRoot`. */
  firstUserId: text,
  /** The folders that other accounts have approved, by user id. */
  foldersOfOthers: z.record(z.string(), texts).optional().catch(undefined),
  /** The reason of a stop that outlives the app: after a sign-out, nothing runs until a signed-in user resumes. */
  halted: text,
});

const FAST_SECRET = "local-computer.fast-key";

export type Saved = z.infer<typeof savedSchema>;

/** The user's choices about bots on this computer, kept in one file in the data folder. */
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

  /** Changes some fields. Throws, and keeps the old values, if the file cannot be written. */
  change(change: Partial<Saved>): void {
    this.replace({ ...this.#saved, ...change });
  }

  /** Sets aside the folders that the last account has approved, so that they do not apply to the next one's bots. */
  switchAccount(userId: string): void {
    const { userId: owner = userId, firstUserId = owner, folders, foldersOfOthers } = this.#saved;
    if (owner === userId) this.change({ userId, firstUserId });
    else {
      const { [userId]: own = [], ...others } = foldersOfOthers ?? {};
      this.change({ userId, firstUserId, folders: own, foldersOfOthers: { ...others, [owner]: folders } });
    }
  }

  /** The name under which the account's key for fast mode is kept. */
  get fastSecret(): string {
    const { userId, firstUserId } = this.#saved;
    return userId === firstUserId ? FAST_SECRET : `${FAST_SECRET}.${userId}`;
  }

  /** The folder with the website sign-ins of the bots' browsers. */
  get browserRoot(): string {
    const { userId, firstUserId } = this.#saved;
    return userId === firstUserId ? this.#folder : join(this.#folder, "accounts", String(userId));
  }

  replace(saved: Saved): void {
    mkdirSync(this.#folder, { recursive: true });
    writeFileAtomically(this.#file, JSON.stringify(saved, undefined, 2));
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
    // Moved aside rather than overwritten, so that it can still be recovered by hand.
    const aside = `${file}.damaged-${Date.now()}`;
    renameSync(file, aside);
    console.warn(`[local-computer] the approved folders and other choices are now in ${aside}: ${reasonOf(error)}`);
  }
  return { folders: [] };
}
