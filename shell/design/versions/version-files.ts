import { createHash } from "node:crypto";
import { lstat, readFile } from "node:fs/promises";
import { basename, join } from "node:path";
import { promisify } from "node:util";
import { gunzip, gzip } from "node:zlib";
import { ARTBOARDS_DIR, artboardFileName, DESIGN_DIR, MANIFEST_FILE, TOKENS_FILE } from "@shared/design/folder-layout";
import { allArtboards, parseManifest } from "@shared/design/manifest";
import { ignoreCode } from "@shared/errors/ignore-code";
import { reasonOf } from "@shared/errors/reason";
import { isRecord } from "@shared/values/is-record";
import { insideFolder } from "../design-paths";

/** The text files of a design, by path relative to `design/`. The manifest is always included. */
export type VersionFiles = ReadonlyMap<string, string>;

const MAX_FILE_BYTES = 2 * 1024 * 1024;
const MAX_UNPACKED_BYTES = 64 * 1024 * 1024;
/**
 * The chunk size for decompression. It is large because each chunk is a round trip to the thread pool, which takes long
 * on a busy computer.
 */
const UNPACK_CHUNK_BYTES = 1024 * 1024;

export const boardFile = (id: string) => `${ARTBOARDS_DIR}/${artboardFileName(id)}`;

/** Reads the manifest, its boards and the tokens. Rejects symbolic links; leaves out missing boards. */
export async function currentFiles(root: string): Promise<VersionFiles> {
  const manifest = await readCapped(root, MANIFEST_FILE);
  if (manifest === undefined) throw new Error("This folder has no design.json");
  const files = new Map([[MANIFEST_FILE, manifest]]);
  for (const name of [...boardIds(manifest).map(boardFile), TOKENS_FILE]) {
    const text = await readCapped(root, name);
    if (text !== undefined) files.set(name, text);
  }
  return files;
}

/** Returns the SHA-256 hash of the files, in the order of their paths. */
export function hashFiles(files: VersionFiles): string {
  const hash = createHash("sha256");
  for (const name of [...files.keys()].sort()) hash.update(`${name}\0${files.get(name)}\0`);
  return hash.digest("hex");
}

/** Compresses the files. Throws if the result would exceed what `unpackFiles` accepts. */
export async function packFiles(files: VersionFiles): Promise<Buffer> {
  const bytes = Buffer.from(JSON.stringify(Object.fromEntries(files)));
  if (bytes.length > MAX_UNPACKED_BYTES) throw new Error("This design is too large to keep in the history");
  return promisify(gzip)(bytes);
}

/**
 * Decompresses the files of a version. The output size is limited, because another program may have written the file.
 */
export async function unpackFiles(packed: Buffer): Promise<VersionFiles> {
  let files: unknown;
  try {
    const bytes = await promisify(gunzip)(packed, {
      maxOutputLength: MAX_UNPACKED_BYTES,
      chunkSize: UNPACK_CHUNK_BYTES,
    });
    files = JSON.parse(bytes.toString());
  } catch (error) {
    throw new Error(`That version is broken: ${reasonOf(error)}`);
  }
  const entries = isRecord(files) ? Object.entries(files) : [];
  const texts = new Map(entries.flatMap(([name, text]) => (typeof text === "string" ? [[name, text] as const] : [])));
  if (!texts.has(MANIFEST_FILE)) throw new Error("That version is broken");
  return texts;
}

function boardIds(manifest: string): string[] {
  try {
    return allArtboards(parseManifest(manifest)).map(({ id }) => id);
  } catch {
    return []; // A broken manifest is saved without its boards.
  }
}

async function readCapped(root: string, name: string): Promise<string | undefined> {
  const file = await insideFolder(root, join(root, DESIGN_DIR, name));
  const entry = await lstat(file).catch(ignoreCode("ENOENT"));
  if (!entry?.isFile()) return undefined;
  if (entry.size > MAX_FILE_BYTES) throw new Error(`${basename(file)} is too large to keep in the history`);
  return readFile(file, "utf8").catch(ignoreCode("ENOENT"));
}
