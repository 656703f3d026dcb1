import { createHash } from "node:crypto";
import { mkdir, readdir, readFile, rm, stat, utimes } from "node:fs/promises";
import { join } from "node:path";
import { ASSET_PATTERN, DESIGN_DIR } from "@shared/design/folder-layout";
import { ignored } from "@shared/errors/ignored";
import { replaceFile } from "@shared/files/atomic-write";

const CACHE_MAX_BYTES = 200 * 1024 * 1024;
/** The cache is trimmed after the first write, and then after this many writes. */
const TRIM_EVERY = 25;
const MAX_KEYS = 2000;
const EXTENSION = ".jpg";
/** Matches a hash and the sources of the images in the picture. */
const VALID_KEY = new RegExp(`^[0-9a-f]{16,128}(?: ${ASSET_PATTERN})*$`, "u");

/**
 * Caches pictures of boards on disk, so that a design opens quickly when zoomed out. A file's modification time is the
 * time of its last use.
 */
export class SnapshotCache {
  readonly #folder: string;
  readonly #maxBytes: number;
  #writes = 0;

  constructor(folder: string, maxBytes = CACHE_MAX_BYTES) {
    this.#folder = folder;
    this.#maxBytes = maxBytes;
  }

  async read(design: string, keys: readonly unknown[]): Promise<Record<string, Buffer>> {
    const found = await Promise.all(
      keys.slice(0, MAX_KEYS).map(async (key): Promise<[string, Buffer][]> => {
        const file = await this.#fileOf(design, key);
        const picture = file && (await readFile(file).catch(ignored("it is rendered again")));
        if (!file || !picture) return [];
        const now = new Date();
        utimes(file, now, now).catch(ignored("it only counts as unused for longer"));
        return [[String(key), picture]];
      }),
    );
    return Object.fromEntries(found.flat());
  }

  async write(design: string, key: string, picture: Uint8Array): Promise<void> {
    const file = await this.#fileOf(design, key);
    if (!file) return;
    await mkdir(this.#folder, { recursive: true, mode: 0o700 });
    await replaceFile(file, picture);
    if (this.#writes++ % TRIM_EVERY === 0) await this.trim();
  }

  /** Deletes the least recently used pictures until the cache is within its size limit. */
  async trim(): Promise<void> {
    const names = await readdir(this.#folder).catch(ignored("there is no cache yet", []));
    const files = await Promise.all(
      names
        .filter((name) => name.endsWith(EXTENSION))
        .map(async (name) => {
          const path = join(this.#folder, name);
          const { size, mtimeMs } = await stat(path).catch(ignored("it is gone already", { size: 0, mtimeMs: 0 }));
          return { path, size, usedAt: mtimeMs };
        }),
    );
    let total = files.reduce((sum, { size }) => sum + size, 0);
    for (const { path, size } of files.sort((a, b) => a.usedAt - b.usedAt)) {
      if (total <= this.#maxBytes) return;
      total -= size;
      await rm(path, { force: true }).catch(ignored("the next trim tries again"));
    }
  }

  /** The file's name depends on when the images were last changed, because another program can replace them. */
  async #fileOf(design: string, key: unknown): Promise<string | undefined> {
    if (typeof key !== "string" || !VALID_KEY.test(key)) return undefined;
    const [, ...images] = key.split(" ");
    const changeTimes = await Promise.all(
      images.map(async (image) => {
        const file = join(design, DESIGN_DIR, decodeURIComponent(image));
        const stats = await stat(file).catch(ignored("a missing image has no time"));
        return stats?.mtimeMs;
      }),
    );
    const name = createHash("sha256")
      .update([design, key, ...changeTimes].join("\n"))
      .digest("hex")
      .slice(0, 40);
    return join(this.#folder, name + EXTENSION);
  }
}
