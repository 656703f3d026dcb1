import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { requestResult, withStore } from "@/lib/storage/database";
import { type IdePhoto, photoFromDataUrl } from "./photo-to-jpeg";

/** The photos of unsent messages, by chat. They are too large for localStorage, which has the text. */
const DATABASE = "orvanebot.code-photos";
const STORE = "photos";

const dataUrls = z.array(z.string()).catch([]);

export async function readUnsentPhotos(agentId: string): Promise<readonly IdePhoto[]> {
  const readPhotos = (store: IDBObjectStore) => requestResult<unknown>(store.get(agentId));
  const stored = await withStore(DATABASE, STORE, "readonly", readPhotos).catch(
    ignored("without storage, none were kept"),
  );
  return dataUrls.parse(stored).map(photoFromDataUrl);
}

export async function persistUnsentPhotos(agentId: string, photos: readonly IdePhoto[]): Promise<void> {
  const urls = photos.map(({ preview }) => preview);
  const writePhotos = async (store: IDBObjectStore) => {
    if (urls.length > 0) store.put(urls, agentId);
    else store.delete(agentId);
  };
  await withStore(DATABASE, STORE, "readwrite", writePhotos).catch(
    ignored("the photos are still there until a reload"),
  );
}
