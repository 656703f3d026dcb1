import { z } from "zod";
import { baseName, extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { answerOf, withStore } from "@/lib/storage/database";
import { type CachedUpload, getCachedUpload, uploadCache } from "./upload-cache";

/**
 * Files of messages that are still being written, kept on this device: a draft outlives the page, and the upload cache
 * does not. A file goes once a computer has it. Its key is its name and the time.
 */
const DATABASE = "orvanebot.uploads";
const STORE = "files";
const KEPT_MS = 30 * 24 * 60 * 60_000;

const keySchema = z.tuple([z.string(), z.number()]);
const uploadSchema = z.object({ mime: z.string(), bytes: z.instanceof(Uint8Array<ArrayBuffer>) });

/** Keeps a file, and lets go of those that no message has carried for long. Without a database, nothing is kept. */
export async function keepUnsentUpload({ name, mime, bytes, at }: CachedUpload): Promise<void> {
  await withStore(DATABASE, STORE, "readwrite", async (store) => {
    store.put({ mime, bytes }, [name, at]);
    for (const key of await readKeys(store)) if (at - key[1] > KEPT_MS) store.delete([...key]);
  }).catch((problem) => console.warn(`[orvane attachments] only this page holds ${name}:`, problem));
}

export async function forgetUnsentUpload(name: string): Promise<void> {
  const forget = (store: IDBObjectStore) => answerOf(store.delete(keysOf(name)));
  await withStore(DATABASE, STORE, "readwrite", forget).catch(() => {});
}

export async function unsentUploadNames(): Promise<readonly string[]> {
  const keys = await withStore(DATABASE, STORE, "readonly", readKeys).catch(() => []);
  return keys.map(([name]) => name);
}

/** Puts the files that a message names back into the upload cache, as far as they are kept here. */
export async function restoreUnsentUploads(text: string): Promise<void> {
  const { images, files } = extractAttachmentTags(text);
  await Promise.all([...images, ...files].map(({ path }) => restoreUnsentUpload(baseName(path))));
}

export async function restoreUnsentUpload(name: string): Promise<CachedUpload | undefined> {
  const cached = getCachedUpload(name);
  if (cached) return cached;
  const read = (store: IDBObjectStore) => answerOf<unknown>(store.get(keysOf(name)));
  const kept = uploadSchema.safeParse(await withStore(DATABASE, STORE, "readonly", read).catch(() => undefined)).data;
  if (!kept) return undefined;
  const upload = { name, ...kept, at: Date.now(), uploaded: new Set<string>() };
  uploadCache.set(name, upload);
  return upload;
}

async function readKeys(store: IDBObjectStore): Promise<readonly (readonly [name: string, at: number])[]> {
  return (await answerOf(store.getAllKeys())).flatMap((key) => {
    const known = keySchema.safeParse(key).data;
    return known ? [known] : [];
  });
}

function keysOf(name: string): IDBKeyRange {
  return IDBKeyRange.bound([name], [name, []]);
}
