import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { requestResult, withStore } from "@/lib/storage/database";
import { getCachedUpload } from "./upload-cache";

/** The IndexedDB database for the bots' avatar images on this device. */
const DATABASE = "orvanebot.avatars";
const STORE = "images";

const imageSchema = z.object({ mime: z.string(), bytes: z.instanceof(Uint8Array<ArrayBuffer>) });

export type PersistedImage = z.infer<typeof imageSchema>;

/** Persists an uploaded image. Returns whether it is now stored. */
export async function persistImageAttachment(name: string): Promise<boolean> {
  const upload = getCachedUpload(name);
  if (!upload) return (await readPersistedImage(name)) !== undefined;
  const { mime, bytes } = upload;
  const putImage = (store: IDBObjectStore) => requestResult(store.put({ mime, bytes }, name));
  return withStore(DATABASE, STORE, "readwrite", putImage).then(
    () => true,
    () => false,
  );
}

export async function readPersistedImage(name: string): Promise<PersistedImage | undefined> {
  const getImage = (store: IDBObjectStore) => requestResult<unknown>(store.get(name));
  const image = await withStore(DATABASE, STORE, "readonly", getImage).catch(
    ignored("the image counts as missing on this device"),
  );
  return imageSchema.safeParse(image).data;
}

export async function deletePersistedImage(name: string): Promise<void> {
  await withStore(DATABASE, STORE, "readwrite", (store) => requestResult(store.delete(name))).catch(
    ignored("an unused image only takes space"),
  );
}
