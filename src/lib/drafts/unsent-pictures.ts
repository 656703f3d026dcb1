import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { requestResult, withStore } from "@/lib/storage/database";

/*
 * The pictures of unsent messages, as data URLs. They are too large for localStorage, which has the text. `id` names
 * the message's field within the database.
 */

type PicturesDatabase = "orvanebot.code-photos" | "orvanebot.design-pictures";
const STORE = "photos";

const dataUrls = z.array(z.string()).catch([]);

export async function readUnsentPictures(database: PicturesDatabase, id: string): Promise<readonly string[]> {
  const readUrls = (store: IDBObjectStore) => requestResult<unknown>(store.get(id));
  const stored = await withStore(database, STORE, "readonly", readUrls).catch(
    ignored("without storage, none were kept"),
  );
  return dataUrls.parse(stored);
}

export async function persistUnsentPictures(
  database: PicturesDatabase,
  id: string,
  pictures: readonly { readonly preview: string }[],
): Promise<void> {
  const writeUrls = async (store: IDBObjectStore) => {
    if (pictures.length === 0) store.delete(id);
    else {
      const urls = pictures.map(({ preview }) => preview);
      store.put(urls, id);
    }
  };
  await withStore(database, STORE, "readwrite", writeUrls).catch(
    ignored("the pictures are still there until a reload"),
  );
}
