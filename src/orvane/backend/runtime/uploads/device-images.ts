import { answerOf, withStore } from "@/lib/storage/database";
import { getCachedUpload } from "./upload-cache";

/** Pictures that outlive the page, such as those of bots. They never leave the device. */
const DATABASE = "orvanebot.avatars";
const STORE = "images";

export interface DeviceImage {
  readonly mime: string;
  readonly bytes: Uint8Array<ArrayBuffer>;
}

/** Keeps an attached picture on this device; answers whether that worked. */
export async function persistImageAttachment(name: string): Promise<boolean> {
  const upload = getCachedUpload(name);
  if (!upload) return false;
  const { mime, bytes } = upload;
  return withStore(DATABASE, STORE, "readwrite", (store) => answerOf(store.put({ mime, bytes }, name))).then(
    () => true,
    () => false,
  );
}

export async function readPersistedImage(name: string): Promise<DeviceImage | undefined> {
  const kept: unknown = await withStore(DATABASE, STORE, "readonly", (store) => answerOf(store.get(name))).catch(
    () => undefined,
  );
  return isImage(kept) ? kept : undefined;
}

export async function deletePersistedImage(name: string): Promise<void> {
  await withStore(DATABASE, STORE, "readwrite", (store) => answerOf(store.delete(name))).catch(() => {});
}

function isImage(kept: unknown): kept is DeviceImage {
  if (typeof kept !== "object" || kept === null) return false;
  return "mime" in kept && typeof kept.mime === "string" && "bytes" in kept && kept.bytes instanceof Uint8Array;
}
