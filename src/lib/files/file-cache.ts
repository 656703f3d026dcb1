import { reasonOf } from "@shared/errors/reason";
import { useEffect, useState } from "react";

/** A fetched file; `src` is an object URL or data URL. */
export interface CachedFile {
  readonly src: string;
  readonly type: string;
}

/** Caches fetched files by URL. Each file is fetched once, and is not evicted while a caller holds it. */
export interface FileCache {
  load(url: string): Promise<CachedFile>;
  /** Returns the file if it is already loaded, without fetching it. */
  peek(url: string): CachedFile | undefined;
  /** Loads the file and protects it from eviction until `release` is called. */
  acquire(url: string): { readonly loading: Promise<CachedFile>; readonly release: () => void };
  /** Invalidates the entry, so that the next load fetches the file again. */
  invalidate(url: string): void;
}

interface Entry {
  readonly loading: Promise<CachedFile>;
  file?: CachedFile | undefined;
  holders: number;
}

/** Beyond `limit` entries, the least recently used files that are not held are evicted. */
export function createFileCache(limit: number, fetchFile: (url: string) => Promise<Blob>): FileCache {
  /** Ordered from least to most recently used. */
  const entries = new Map<string, Entry>();

  function entryOf(url: string): Entry {
    const entry = entries.get(url) ?? createEntry(url);
    entries.delete(url);
    entries.set(url, entry);
    return entry;
  }

  function createEntry(url: string): Entry {
    const loading = fetchFile(url).then(async (blob) => {
      entry.file = { src: await displayUrlOf(blob), type: blob.type };
      scheduleEviction(url, entry);
      return entry.file;
    });
    const entry: Entry = { loading, holders: 0 };
    loading.catch(() => entries.get(url) === entry && entries.delete(url));
    return entry;
  }

  /**
   * Evicts an unused entry later, because the caller may be about to hold the file, or a component that released it may
   * remount.
   */
  function scheduleEviction(url: string, entry: Entry): void {
    setTimeout(() => {
      if (entries.get(url) !== entry) revokeIfUnused(entry);
      for (const [known, candidate] of entries) {
        if (entries.size <= limit) return;
        if (candidate.file && candidate.holders === 0) {
          entries.delete(known);
          revokeIfUnused(candidate);
        }
      }
    });
  }

  return {
    load: (url) => entryOf(url).loading,
    peek: (url) => entries.get(url)?.file,
    acquire(url) {
      const entry = entryOf(url);
      entry.holders += 1;
      const release = () => {
        entry.holders -= 1;
        scheduleEviction(url, entry);
      };
      return { loading: entry.loading, release };
    },
    invalidate(url) {
      const entry = entries.get(url);
      entries.delete(url);
      if (entry) revokeIfUnused(entry);
    },
  };
}

/**
 * A URL for displaying the file. An SVG gets a data URL: opened in a new tab from an object URL, its scripts would run
 * with the app's origin.
 */
async function displayUrlOf(blob: Blob): Promise<string> {
  if (!blob.type.includes("xml")) return URL.createObjectURL(blob);
  const reader = new FileReader();
  const url = await new Promise<string>((resolve, reject) => {
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(blob);
  });
  await (await import("../images/check-svg")).checkSvg(url);
  return url;
}

function revokeIfUnused(entry: Entry): void {
  if (!entry.file || entry.holders > 0) return;
  URL.revokeObjectURL(entry.file.src);
  entry.file = undefined;
}

/**
 * Loads a file and holds it while the component is mounted. An empty URL loads nothing. Increment `attempt` after
 * `cache.invalidate` to fetch the file again.
 */
export function useCachedFile(cache: FileCache, url: string, attempt = 0): { file?: CachedFile; error?: string } {
  const [loaded, setLoaded] = useState<{ url: string; attempt: number; file?: CachedFile; error?: string }>();
  useEffect(() => {
    if (url === "") return undefined;
    const ending = new AbortController();
    const showOutcome = (outcome: { file: CachedFile } | { error: string }) =>
      !ending.signal.aborted && setLoaded({ url, attempt, ...outcome });
    const { loading, release } = cache.acquire(url);
    loading.then(
      (file) => showOutcome({ file }),
      (failure) => showOutcome({ error: reasonOf(failure) }),
    );
    return () => {
      ending.abort();
      release();
    };
  }, [cache, url, attempt]);
  return loaded?.url === url && loaded.attempt === attempt ? loaded : { file: cache.peek(url) };
}
