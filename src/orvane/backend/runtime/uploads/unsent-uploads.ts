import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { baseName, extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { requestResult, withStore } from "@/lib/storage/database";
import { type CachedUpload, getCachedUpload, uploadCache } from "./upload-cache";

/**
 * The IndexedDB database for attachments of unsent drafts. They are persisted because drafts survive a reload and the
 * upload cache does not. A file is deleted once it is copied to a computer. The key is [name, upload time].
 */
const DATABASE = "orvanebot.uploads";
const STORE = "files";
const MAX_AGE_MS = 30 * 24 * 60 * 60_000;
/** How much longer than `MAX_AGE_MS` the name of a sent file stays reserved. */
const SENT_NAME_EXTRA_MS = 365 * 24 * 60 * 60_000;

const keySchema = z.tuple([z.string(), z.number()]);
const uploadSchema = z.object({ mime: z.string(), bytes: z.instanceof(Uint8Array<ArrayBuffer>) });

/** Persists a file and evicts expired ones. If IndexedDB is unavailable, only logs a warning. */
export async function persistUnsentUpload({ name, mime, bytes, at }: CachedUpload): Promise<void> {
  await withStore(DATABASE, STORE, "readwrite", async (store) => {
    store.put({ mime, bytes }, [name, at]);
    for (const key of await readKeys(store)) if (at - key[1] > MAX_AGE_MS) store.delete([...key]);
  }).catch((error) => console.warn(`[orvane attachments] could not persist ${name}:`, error));
}

export async function deleteUnsentUpload(name: string): Promise<void> {
  const deleteCopies = (store: IDBObjectStore) => requestResult(store.delete(keysOf(name)));
  await withStore(DATABASE, STORE, "readwrite", deleteCopies).catch(ignored("the stored file expires anyway"));
}

/**
 * Deletes the stored copy of a file that is now on a computer, but keeps its name reserved: a later upload with the
 * same name would replace the file there. The loaded messages do not show all names, because older ones are not loaded.
 */
export async function releaseSentUpload(name: string): Promise<void> {
  const replaceCopies = (store: IDBObjectStore) => {
    store.delete(keysOf(name));
    return requestResult(store.put({}, [name, Date.now() + SENT_NAME_EXTRA_MS]));
  };
  await withStore(DATABASE, STORE, "readwrite", replaceCopies).catch(ignored("the stored file expires anyway"));
}

/** The names of unsent files, and of those that were sent from this device. */
export async function takenUploadNames(): Promise<readonly string[]> {
  const keys = await withStore(DATABASE, STORE, "readonly", readKeys).catch(
    ignored("without storage, no name is taken", []),
  );
  return keys.map(([name]) => name);
}

/** Loads a message's attachments from IndexedDB into the upload cache, where available. */
export async function restoreUnsentUploads(text: string): Promise<void> {
  const { images, files } = extractAttachmentTags(text);
  await Promise.all([...images, ...files].map(({ path }) => restoreUnsentUpload(baseName(path))));
}

export async function restoreUnsentUpload(name: string): Promise<CachedUpload | undefined> {
  const cached = getCachedUpload(name);
  if (cached) return cached;
  const getCopies = (store: IDBObjectStore) => requestResult<unknown>(store.get(keysOf(name)));
  const record = await withStore(DATABASE, STORE, "readonly", getCopies).catch(
    ignored("the file counts as missing here"),
  );
  const stored = uploadSchema.safeParse(record).data;
  if (!stored) return undefined;
  const upload = { name, ...stored, at: Date.now(), uploaded: new Set<string>() };
  uploadCache.set(name, upload);
  return upload;
}

async function readKeys(store: IDBObjectStore): Promise<readonly (readonly [name: string, at: number])[]> {
  return (await requestResult(store.getAllKeys())).flatMap((key) => {
    const known = keySchema.safeParse(key).data;
    return known ? [known] : [];
  });
}

function keysOf(name: string): IDBKeyRange {
  return IDBKeyRange.bound([name], [name, []]);
}
