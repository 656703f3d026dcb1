/** A file that the person picked. Its bytes stay in the page until a message that names it is sent. */
export interface CachedUpload {
  readonly name: string;
  readonly mime: string;
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly at: number;
  /** The threads whose computers have the file. */
  readonly uploaded: Set<string>;
}

export const MAX_ATTACHMENT_BYTES = 10 * 1024 * 1024;
export const MAX_UPLOAD_BYTES = 100 * 1024 * 1024;

const KEPT_MS = 6 * 60 * 60_000;
/** A large file that a computer already has goes sooner. */
const LARGE_KEPT_MS = 15 * 60_000;

/** By file name, for the page's life. */
export const uploadCache = new Map<string, CachedUpload>();

export function getCachedUpload(name: string): CachedUpload | undefined {
  return uploadCache.get(name);
}

/** Lets go of what has been held long enough. */
export function pruneUploadCache(now = Date.now()): void {
  for (const [name, { at, bytes, uploaded }] of uploadCache) {
    const isLarge = bytes.byteLength > MAX_ATTACHMENT_BYTES && uploaded.size > 0;
    if (now - at > (isLarge ? LARGE_KEPT_MS : KEPT_MS)) uploadCache.delete(name);
  }
}
