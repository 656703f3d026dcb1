import { lstat, mkdir, readdir, readFile, realpath, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { DesignContent, DesignVersion } from "@shared/bridge/design";
import { parseArtboard } from "@shared/design/artboard";
import { DESIGN_DIR, HISTORY_DIR, MANIFEST_FILE, TOKENS_FILE } from "@shared/design/folder-layout";
import { allArtboards, parseManifest } from "@shared/design/manifest";
import type { DesignNode } from "@shared/design/types";
import { formatJson } from "@shared/design/values";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { renameWithRetry, TEMPORARY_SUFFIX } from "@shared/files/atomic-write";
import { isRecord } from "@shared/values/is-record";
import type { PageMessages } from "../../host/page-messages";
import { readText } from "../design-files";
import { insideFolder } from "../design-paths";
import { countBoards, diffVersions } from "./version-changes";
import { boardFile, currentFiles, hashFiles, packFiles, unpackFiles, type VersionFiles } from "./version-files";
import { isVersionId, versionId } from "./version-id";
import {
  cleanVersionName,
  parseVersionRecord,
  readVersionKind,
  type VersionRecord,
  versionsToPrune,
} from "./version-records";

export interface DesignHistoryOptions {
  /** Returns the real path of a design that the user has opened; rejects for any other folder. */
  readonly resolveFolder: (folder: unknown) => Promise<string>;
  readonly now?: () => number;
  readonly maxVersions?: number;
  /** The maximum total size of a design's versions, in compressed bytes. */
  readonly maxBytes?: number;
}

export type DesignHistory = ReturnType<typeof createDesignHistory>;

const RECORD_FILE = "version.json";
const CONTENT_FILE = "files.json.gz";
const MAX_RECORD_BYTES = 1024 * 1024;

/**
 * Stores versions of each design as compressed copies of its files, in the design's own folder. A version's folder is
 * created by a single rename, so that no incomplete version is ever visible.
 */
export function createDesignHistory({
  resolveFolder,
  now = Date.now,
  maxVersions = 100,
  maxBytes = 100 * 1024 * 1024,
}: DesignHistoryOptions) {
  /**
   * The last save of each design, by real path. Saves of a design run one at a time; otherwise two would store the same
   * changes.
   */
  const saves = new Map<string, Promise<unknown>>();

  /**
   * Saves a version. Resolves to null if nothing has changed since the latest version, unless the new one has a name.
   */
  async function save(folder: unknown, input: unknown): Promise<VersionRecord | null> {
    const root = await resolveFolder(folder);
    const { kind: rawKind, name: rawName } = isRecord(input) ? input : {};
    const [kind, name] = [readVersionKind(rawKind), cleanVersionName(rawName)];
    if (kind === "named" && !name) throw new Error("Give the version a name");

    const saved = (saves.get(root) ?? Promise.resolve()).then(() => saveNow(root, kind, name));
    const settled = saved.catch(ignored("the caller gets the error through `saved`"));
    saves.set(root, settled);
    void settled.then(() => saves.get(root) === settled && saves.delete(root));
    return saved;
  }

  async function saveNow(
    root: string,
    kind: DesignVersion["kind"],
    name: string | null,
  ): Promise<VersionRecord | null> {
    const history = await historyFolder(root);
    const entries = await readdir(history);
    // Remove files that an interrupted save left behind.
    await removeEntries(
      history,
      entries.filter((entry) => entry.endsWith(TEMPORARY_SUFFIX)),
    );

    const files = await currentFiles(root);
    const hash = hashFiles(files);
    const versions = await readRecords(history);
    const latest = versions.at(-1);
    if (latest?.hash === hash && kind !== "named") return null;

    const before =
      latest && (await readFiles(history, latest.id).catch(ignored("the version then lists every board as changed")));
    const at = now();
    const packed = await packFiles(files);
    const record: VersionRecord = {
      format: 1,
      id: versionId(at, new Set(entries)),
      at,
      kind,
      name,
      hash,
      bytes: packed.length,
      boards: countBoards(files),
      changes: diffVersions(before, files),
    };
    await writeVersion(history, record, packed);
    await removeEntries(history, versionsToPrune([...versions, record], { maxVersions, maxBytes }));
    return record;
  }

  return {
    save,
    /** Lists the versions, newest first. */
    async list(folder: unknown): Promise<DesignVersion[]> {
      const records = await readRecords(await historyFolder(await resolveFolder(folder)));
      return records.reverse().map(({ format: _format, hash: _hash, ...version }) => version);
    },
    async read(folder: unknown, id: unknown): Promise<DesignContent> {
      return parseContent(await readFiles(await historyFolder(await resolveFolder(folder)), id));
    },
  };
}

export function registerVersionHandlers(page: PageMessages, history: DesignHistory): void {
  page.handle("design:versions", history.list);
  page.handle("design:save-version", history.save);
  page.handle("design:read-version", history.read);
}

/**
 * Returns the path of the history folder, and creates it if it is missing. Rejects if a symbolic link on the path could
 * lead elsewhere.
 */
async function historyFolder(root: string): Promise<string> {
  const design = join(root, DESIGN_DIR);
  const history = join(design, HISTORY_DIR);
  await insideFolder(root, join(history, "any"), { create: true });
  if ((await realpath(history)) !== join(await realpath(design), HISTORY_DIR)) {
    throw new Error("This design's history folder is not a folder");
  }
  return history;
}

/** Returns the records of all versions, oldest first. Versions without a valid record are ignored, but not deleted. */
async function readRecords(history: string): Promise<VersionRecord[]> {
  const ids = (await readdir(history)).filter(isVersionId).sort();
  const records = await Promise.all(
    ids.map(async (id) => {
      const text = await readText(join(history, id, RECORD_FILE), MAX_RECORD_BYTES).catch(
        ignored("a version without a readable record cannot be shown"),
      );
      return text === undefined ? undefined : parseVersionRecord(id, text);
    }),
  );
  return records.filter((record) => record !== undefined);
}

async function writeVersion(history: string, record: VersionRecord, packed: Buffer): Promise<void> {
  const temporary = join(history, `${record.id}.${process.pid}${TEMPORARY_SUFFIX}`);
  try {
    await mkdir(temporary);
    // Without `flush`, a power failure could leave a version whose files are empty.
    await writeFile(join(temporary, CONTENT_FILE), packed, { flush: true });
    await writeFile(join(temporary, RECORD_FILE), formatJson(record), { flush: true });
    await renameWithRetry(temporary, join(history, record.id));
  } catch (error) {
    await rm(temporary, { recursive: true, force: true }).catch(ignored("the failed write is the error to report"));
    throw error;
  }
}

/** Deletes entries of the history folder. Ignores failures, because the next save tries again. */
async function removeEntries(history: string, names: readonly string[]): Promise<void> {
  for (const name of names)
    await rm(join(history, name), { recursive: true, force: true }).catch(ignored("the next save tries again"));
}

async function readFiles(history: string, id: unknown): Promise<VersionFiles> {
  if (!isVersionId(id)) throw new Error("That version is invalid");
  const isThere = await lstat(join(history, id)).then(
    (entry) => entry.isDirectory(),
    () => false,
  );
  if (!isThere) throw new Error("That version is gone");
  return unpackFiles(await readFile(join(history, id, CONTENT_FILE)));
}

function parseContent(files: VersionFiles): DesignContent {
  const manifest = parseManifest(files.get(MANIFEST_FILE) ?? "");
  const artboards: [id: string, tree: DesignNode | null][] = [];
  const errors: [id: string, message: string][] = [];
  for (const { id } of allArtboards(manifest)) {
    try {
      const text = files.get(boardFile(id));
      if (text === undefined) throw new Error("This version has no file for the artboard");
      artboards.push([id, parseArtboard(text)]);
    } catch (error) {
      artboards.push([id, null]);
      errors.push([id, reasonOf(error)]);
    }
  }
  return {
    manifest,
    artboards: Object.fromEntries(artboards),
    errors: Object.fromEntries(errors),
    tokens: files.get(TOKENS_FILE) ?? "",
  };
}
