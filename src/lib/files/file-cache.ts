import { reasonOf } from "@shared/problems/reason";
import { useEffect, useState } from "react";

/** A fetched file, at an address that the page can show and save it from. */
export interface CachedFile {
  readonly src: string;
  readonly type: string;
}

/** Fetched files by their addresses. Each is fetched once, and stays as long as somebody shows it. */
export interface FileCache {
  load(url: string): Promise<CachedFile>;
  /** The file if it is already there. */
  peek(url: string): CachedFile | undefined;
  /** Loads the file and keeps it until it is let go. */
  hold(url: string): { readonly loading: Promise<CachedFile>; readonly letGo: () => void };
  /** The next one who asks fetches the file anew. */
  forget(url: string): void;
}

interface Entry {
  readonly loading: Promise<CachedFile>;
  file?: CachedFile | undefined;
  holders: number;
}

/** Of the files that nobody shows, those used last stay, within the limit. */
export function createFileCache(limit: number, fetchFile: (url: string) => Promise<Blob>): FileCache {
  /** The one used last at the end. */
  const entries = new Map<string, Entry>();

  function entryOf(url: string): Entry {
    const entry = entries.get(url) ?? createEntry(url);
    entries.delete(url);
    entries.set(url, entry);
    return entry;
  }

  function createEntry(url: string): Entry {
    const loading = fetchFile(url).then(async (blob) => {
      entry.file = { src: await addressOf(blob), type: blob.type };
      tidySoon(url, entry);
      return entry.file;
    });
    const entry: Entry = { loading, holders: 0 };
    loading.catch(() => entries.get(url) === entry && entries.delete(url));
    return entry;
  }

  /** Not at once: whoever asked for the file is about to hold it, and who let it go may be drawn again. */
  function tidySoon(url: string, entry: Entry): void {
    setTimeout(() => {
      if (entries.get(url) !== entry) release(entry);
      for (const [known, candidate] of entries) {
        if (entries.size <= limit) return;
        if (candidate.file && candidate.holders === 0) {
          entries.delete(known);
          release(candidate);
        }
      }
    });
  }

  return {
    load: (url) => entryOf(url).loading,
    peek: (url) => entries.get(url)?.file,
    hold(url) {
      const entry = entryOf(url);
      entry.holders += 1;
      const letGo = () => {
        entry.holders -= 1;
        tidySoon(url, entry);
      };
      return { loading: entry.loading, letGo };
    },
    forget(url) {
      const entry = entries.get(url);
      entries.delete(url);
      if (entry) release(entry);
    },
  };
}

/** A drawing may hold scripts. Opened in a tab of its own from an object URL, it would run them as the app. */
async function addressOf(blob: Blob): Promise<string> {
  if (!blob.type.includes("xml")) return URL.createObjectURL(blob);
  const reader = new FileReader();
  return new Promise((resolve, reject) => {
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(blob);
  });
}

function release(entry: Entry): void {
  if (!entry.file || entry.holders > 0) return;
  URL.revokeObjectURL(entry.file.src);
  entry.file = undefined;
}

/**
 * The file of an address, as soon as it is there, for as long as the component is shown. An empty address has none.
 * Another attempt asks again for a file that the cache has been told to forget.
 */
export function useCachedFile(cache: FileCache, url: string, attempt = 0): { file?: CachedFile; error?: string } {
  const [loaded, setLoaded] = useState<{ url: string; attempt: number; file?: CachedFile; error?: string }>();
  useEffect(() => {
    if (url === "") return undefined;
    let isCurrent = true;
    const { loading, letGo } = cache.hold(url);
    loading.then(
      (file) => isCurrent && setLoaded({ url, attempt, file }),
      (problem: unknown) => {
        const error = reasonOf(problem);
        if (isCurrent) setLoaded({ url, attempt, error });
      },
    );
    return () => {
      isCurrent = false;
      letGo();
    };
  }, [cache, url, attempt]);
  return loaded?.url === url && loaded.attempt === attempt ? loaded : { file: cache.peek(url) };
}
