/** A file that the user attached, cached in the page's memory. */
export interface CachedUpload {
  readonly name: string;
  readonly mime: string;
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly at: number;
  /** Ids of the threads whose computers have the file. */
  readonly uploaded: Set<string>;
  /** Whether a computer has refused the file, for example because it is too large. */
  isRefused?: boolean;
}

export const MAX_ATTACHMENT_BYTES = 10 * 1024 * 1024;
export const MAX_UPLOAD_BYTES = 100 * 1024 * 1024;

const MAX_AGE_MS = 6 * 60 * 60_000;
/** The shorter lifetime for a large file that is already on a computer. */
const LARGE_MAX_AGE_MS = 15 * 60_000;

/** In-memory uploads by file name. */
export const uploadCache = new Map<string, CachedUpload>();

export function getCachedUpload(name: string): CachedUpload | undefined {
  return uploadCache.get(name);
}

/**
 * Whether the cached upload belongs to other threads only. The given threads may have a different file with the same
 * name, which was sent from another device, by another member, or before the app was restarted.
 */
export function isOfOtherThread({ uploaded }: CachedUpload, ...threadIds: readonly string[]): boolean {
  return uploaded.size > 0 && !threadIds.some((threadId) => uploaded.has(threadId));
}

export function pruneUploadCache(now = Date.now()): void {
  for (const [name, { at, bytes, uploaded }] of uploadCache) {
    const isLarge = bytes.byteLength > MAX_ATTACHMENT_BYTES && uploaded.size > 0;
    if (now - at > (isLarge ? LARGE_MAX_AGE_MS : MAX_AGE_MS)) uploadCache.delete(name);
  }
}
