import { isUtf8 } from "node:buffer";
import { z } from "zod";
import type { Computer } from "../computer/computer";
import type { OpenCollection } from "../records/collection";
import { sha256 } from "../records/sha256";
import { keyedQueue } from "../server/keyed-queue";
import { scanFiles } from "./scan";

/** The workspace folders that are synchronised between all threads of a bot. */
const BOT_FOLDERS = [".zendrel/memory", ".zendrel/opencode/skills"];

/** The maximum total length of a bot's files in base64, which corresponds to 12 MiB. All of them are held in memory. */
const STORED_LENGTH_MAX = 16 * 1024 * 1024;

/** Matches the temporary names that clients use while they replace a file: one for the new version, one for the old. */
const STAGING_SUFFIX = /\.zendrel-write-[\w-]+$/;

/** `files` maps paths to their content in base64. */
const botSchema = z.object({ projectId: z.string(), files: z.record(z.string(), z.string()) });

/** `hashes` maps paths to the hash that they had on the computer after its last sync. */
const baseSchema = z.object({ projectId: z.string(), hashes: z.record(z.string(), z.string()) });

/** A bot's memory and installed skills. The platform stores them, and each of the bot's computers has a copy. */
export interface BotFiles {
  /** Stores the computer's changes since its last sync, and copies changes from other computers to it. */
  sync(computer: Computer): Promise<void>;
  forget(computer: Computer): void;
  /** Adds files, by path in the workspace. Each of the bot's computers receives them at its next sync. */
  add(projectId: string, files: Readonly<Record<string, string>>): void;
  erase(projectId: string): void;
}

export function openBotFiles(records: OpenCollection): BotFiles {
  const bots = records("bot-files", botSchema);
  const bases = records("bot-file-bases", baseSchema);
  const enqueue = keyedQueue();
  return {
    async sync(computer) {
      const { projectId } = computer;
      if (projectId) await enqueue(projectId, () => sync(computer, projectId));
    },
    forget: ({ id }) => void bases.remove(id),
    erase: (projectId) => bots.purge((id) => id === projectId),
    add(projectId, files) {
      const added = Object.entries(files).map(([path, text]) => [path, Buffer.from(text).toString("base64")]);
      if (added.length === 0) return;
      bots.put(projectId, { projectId, files: { ...bots.get(projectId)?.files, ...Object.fromEntries(added) } });
    },
  };

  async function sync({ id, files }: Computer, projectId: string): Promise<void> {
    const scans = await Promise.all(BOT_FOLDERS.map((folder) => scanFiles(files, folder)));
    const present = new Set(scans.flatMap((scan) => [...scan.keys()]));
    const base = bases.get(id)?.hashes ?? {};
    const stored = bots.get(projectId)?.files ?? {};
    const hashes = { ...base };
    const shared = { ...stored };
    let storedLength = Object.values(stored).reduce((sum, content) => sum + content.length, 0);
    const beingReplaced = new Set([...present].map((path) => path.replace(STAGING_SUFFIX, "")));

    for (const path of new Set([...present, ...Object.keys(stored), ...Object.keys(base)])) {
      if (STAGING_SUFFIX.test(path)) continue;
      // Treat a file as deleted only if it does not exist: the scan can skip files, for example those that grew too
      // large.
      if (!present.has(path) && (beingReplaced.has(path) || (await files.exists(path)))) continue;
      const local = present.has(path) ? (await files.read(path)).toString("base64") : undefined;
      const merged = mergeVersions(base[path], local, stored[path]);
      const growth = (merged?.length ?? 0) - (stored[path]?.length ?? 0);
      // Do not store a change that exceeds the limit; it remains on its computer.
      if (growth > 0 && storedLength + growth > STORED_LENGTH_MAX) continue;
      storedLength += growth;
      if (merged === undefined) {
        if (local !== undefined) await files.remove(path);
        delete shared[path];
        delete hashes[path];
      } else {
        if (merged !== local) await files.write(path, Buffer.from(merged, "base64"));
        shared[path] = merged;
        hashes[path] = sha256(merged);
      }
    }
    if (JSON.stringify(shared) !== JSON.stringify(stored)) bots.put(projectId, { projectId, files: shared });
    if (JSON.stringify(hashes) !== JSON.stringify(base)) bases.put(id, { projectId, hashes });
  }
}

/**
 * Merges three versions of a file in base64, where undefined means that it does not exist. If both sides have changed,
 * all lines of both are kept.
 */
function mergeVersions(baseHash: string | undefined, local: string | undefined, shared: string | undefined) {
  const isUnchanged = (content: string | undefined) => (content === undefined ? content : sha256(content)) === baseHash;
  if (local === shared || isUnchanged(shared)) return local;
  if (isUnchanged(local)) return shared;
  if (local === undefined || shared === undefined) return local ?? shared;
  const [mine, theirs] = [Buffer.from(local, "base64"), Buffer.from(shared, "base64")];
  if (!isUtf8(mine) || !isUtf8(theirs)) return local;
  const lines = String(theirs).trimEnd().split("\n");
  const known = new Set(["", ...lines]);
  const added = String(mine)
    .split("\n")
    .filter((line) => !known.has(line));
  return Buffer.from(`${[...lines, ...added].join("\n")}\n`).toString("base64");
}
