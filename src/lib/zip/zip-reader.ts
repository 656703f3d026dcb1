/**
 * Reads ZIP archives that are held in memory. ZIP64, encrypted and split archives are not supported.
 *
 * The size that an entry declares is never trusted: inflating stops at a cap on the bytes actually produced.
 */
import { decodeText } from "@shared/values/decode-text";
import { Inflate } from "fflate";

export const MAX_UNZIPPED_BYTES = 100 * 1024 * 1024;
const MAX_TEXT_BYTES = 1_000_000;
/** How many of an entry's first bytes are searched for a NUL, which marks it as binary. */
const NUL_TEST_BYTES = 8000;

const END_RECORD = { signature: 0x06054b50, length: 22, maxCommentLength: 65_535 };
const DIRECTORY_RECORD = { signature: 0x02014b50, length: 46 };
const LOCAL_HEADER = { signature: 0x04034b50, length: 30 };
const STORED = 0;
const DEFLATED = 8;

/**
 * How much input is decompressed at once. Deflate expands data about a thousandfold at most, so one slice exceeds the
 * cap by 8 MB or less.
 */
const INPUT_SLICE_BYTES = 8192;
const OUTPUT_BYTES_PER_TASK = 4 * 1024 * 1024;

export interface ZipListEntry {
  readonly path: string;
  /** The uncompressed size that the archive declares. */
  readonly size: number;
  readonly dir: boolean;
}

export interface ZipEntry extends ZipListEntry {
  readonly method: number;
  readonly compressed: number;
  /** The offset of the entry's local header in the archive. */
  readonly local: number;
}

/** Lists the entries in directory order. Throws if the file is not a ZIP archive or its directory is damaged. */
export function readZipDirectory(archive: Uint8Array): ZipEntry[] {
  const view = dataViewOf(archive);
  const end = findEndRecord(view);
  const decoder = new TextDecoder();
  let offset = view.getUint32(end + 16, true);
  return Array.from({ length: view.getUint16(end + 10, true) }, () => {
    const record = offset;
    if (!hasRecord(view, record, DIRECTORY_RECORD)) throw new Error("bad central directory");
    const nameStart = record + DIRECTORY_RECORD.length;
    const nameEnd = nameStart + view.getUint16(record + 28, true);
    offset = nameEnd + view.getUint16(record + 30, true) + view.getUint16(record + 32, true);
    const path = decoder.decode(archive.subarray(nameStart, nameEnd));
    return {
      path,
      size: view.getUint32(record + 24, true),
      dir: path.endsWith("/"),
      method: view.getUint16(record + 10, true),
      compressed: view.getUint32(record + 20, true),
      local: view.getUint32(record + 42, true),
    };
  });
}

/** Lists the entries without their internal offsets. Throws like `readZipDirectory`. */
export function zipEntryList(archive: Uint8Array): ZipListEntry[] {
  return readZipDirectory(archive).map(({ path, size, dir }) => ({ path, size, dir }));
}

/** Extracts an entry. Returns undefined if it is a folder, missing, unreadable or larger than `cap`. Never throws. */
export async function readZipEntry(
  archive: Uint8Array,
  { path, size, dir }: ZipListEntry,
  cap: number,
): Promise<Uint8Array<ArrayBuffer> | undefined> {
  if (dir || size > cap) return undefined;
  try {
    const entry = entriesByPath(archive).get(path);
    return entry && (await extractZipEntry(archive, entry, cap));
  } catch {
    // Treat an unreadable entry like a missing one.
    return undefined;
  }
}

/** Caches each archive's directory, so that it is parsed only once. */
const knownDirectories = new WeakMap<Uint8Array, ReadonlyMap<string, ZipEntry>>();

/** The archive's entries by path. If several entries share a path, the first one counts. */
function entriesByPath(archive: Uint8Array): ReadonlyMap<string, ZipEntry> {
  const known = knownDirectories.get(archive);
  if (known) return known;
  const directory = new Map(
    readZipDirectory(archive)
      .reverse()
      .map((entry) => [entry.path, entry]),
  );
  knownDirectories.set(archive, directory);
  return directory;
}

/** Extracts an entry as text. Returns undefined if it is binary, larger than 1 MB or unreadable. Never throws. */
export async function readZipText(archive: Uint8Array, entry: ZipListEntry): Promise<string | undefined> {
  const bytes = await readZipEntry(archive, entry, MAX_TEXT_BYTES);
  if (!bytes || bytes.subarray(0, NUL_TEST_BYTES).includes(0)) return undefined;
  return decodeText(bytes) ?? new TextDecoder().decode(bytes);
}

/** Extracts an entry. Throws if it is damaged, uses an unsupported method, or exceeds `cap` or `MAX_UNZIPPED_BYTES`. */
export async function extractZipEntry(
  archive: Uint8Array,
  { method, compressed, local }: ZipEntry,
  cap: number,
): Promise<Uint8Array<ArrayBuffer>> {
  const view = dataViewOf(archive);
  if (!hasRecord(view, local, LOCAL_HEADER)) throw new Error("bad local header");
  const start = local + LOCAL_HEADER.length + view.getUint16(local + 26, true) + view.getUint16(local + 28, true);
  if (start + compressed > archive.length) throw new Error("truncated zip entry");
  if (method !== STORED && method !== DEFLATED) throw new Error(`zip method ${method}`);

  const data = archive.subarray(start, start + compressed);
  const limit = Math.min(cap, MAX_UNZIPPED_BYTES);
  const bytes = method === STORED ? new Uint8Array(data) : await inflateRawCapped(data, limit);
  if (!bytes || bytes.length > limit) throw new Error("zip entry too large");
  return bytes;
}

/**
 * Decompresses raw deflate data. Returns undefined as soon as the output exceeds `cap`. Throws if the data is damaged.
 */
async function inflateRawCapped(data: Uint8Array, cap: number): Promise<Uint8Array<ArrayBuffer> | undefined> {
  const chunks: Uint8Array[] = [];
  let total = 0;
  const inflater = new Inflate((chunk) => {
    chunks.push(chunk);
    total += chunk.length;
  });
  let totalAtLastYield = 0;
  for (let start = 0; start < data.length; start += INPUT_SLICE_BYTES) {
    const end = start + INPUT_SLICE_BYTES;
    inflater.push(data.subarray(start, end), end >= data.length);
    if (total > cap) return undefined;
    if (total - totalAtLastYield < OUTPUT_BYTES_PER_TASK) continue;
    totalAtLastYield = total;
    await new Promise((resolve) => setTimeout(resolve)); // yields to the event loop, which keeps the page responsive
  }

  const bytes = new Uint8Array(total);
  let offset = 0;
  for (const chunk of chunks) {
    bytes.set(chunk, offset);
    offset += chunk.length;
  }
  return bytes;
}

function findEndRecord(view: DataView): number {
  const last = view.byteLength - END_RECORD.length;
  for (let offset = last; offset >= Math.max(0, last - END_RECORD.maxCommentLength); offset--) {
    if (hasRecord(view, offset, END_RECORD)) return offset;
  }
  throw new Error("not a zip");
}

function hasRecord(view: DataView, offset: number, record: { signature: number; length: number }): boolean {
  return offset + record.length <= view.byteLength && view.getUint32(offset, true) === record.signature;
}

function dataViewOf(bytes: Uint8Array): DataView {
  return new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
}
