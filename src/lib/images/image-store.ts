import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { requestResult, withStore } from "@/lib/storage/database";
import { readStored } from "@/lib/storage/stored";

/**
 * Caches uploaded images and the screenshots of This PC in IndexedDB, so that after a restart they load without waking
 * a bot's computer. Other images are not cached, because their content can change. Without IndexedDB every operation is
 * a no-op.
 */
const DATABASE = "orvanebot.images";
const STORE = "blobs";
/**
 * The key of the list of stored images. The list is in the same store as the images, because the browser can lose the
 * latest changes of `localStorage` when the computer is shut down.
 */
const ORDER = "order";
/** The `localStorage` key under which earlier versions kept the list. */
const FORMER_ORDER_KEY = "orvanebot.images.order.v1";

const IMAGE_STORE_BUDGET = 200 * 1024 * 1024;
const MAX_IMAGE_BYTES = IMAGE_STORE_BUDGET / 10;

/** Validates the stored list of images: pairs of URL and size in bytes, oldest first. */
const orderSchema = z.array(z.tuple([z.string(), z.number()]));

export async function readStoredImage(url: string): Promise<Blob | undefined> {
  if (!isImmutable(url)) return undefined;
  const readImage = (store: IDBObjectStore) => requestResult<unknown>(store.get(url));
  const image = await withStore(DATABASE, STORE, "readonly", readImage).catch(ignored("the image is fetched instead"));
  return image instanceof Blob ? image : undefined;
}

/** Stores an image, evicting the oldest ones to stay within the budget. */
export async function storeImage(url: string, image: Blob): Promise<void> {
  if (!isImmutable(url) || image.size > MAX_IMAGE_BYTES) return;
  await withStore(DATABASE, STORE, "readwrite", async (store) => {
    const order = orderSchema.safeParse(await requestResult<unknown>(store.get(ORDER))).data;
    const earlier = (order ?? readStored(FORMER_ORDER_KEY, orderSchema, [])).filter(([other]) => other !== url);
    const retained = newestWithinBudget(IMAGE_STORE_BUDGET, [...earlier, [url, image.size]]);
    for (const [other] of earlier.slice(0, earlier.length + 1 - retained.length)) store.delete(other);
    store.put(image, url);
    store.put(retained, ORDER);
  }).catch(ignored("the image is fetched again after a restart"));
}

export async function deleteStoredImage(url: string): Promise<void> {
  if (!isImmutable(url)) return;
  await withStore(DATABASE, STORE, "readwrite", (store) => requestResult(store.delete(url))).catch(
    ignored("without IndexedDB, no image is stored"),
  );
}

function isImmutable(url: string): boolean {
  return /^\/api\/(?:attachments|computer-screens)\//.test(url);
}

function newestWithinBudget(budget: number, order: z.infer<typeof orderSchema>): z.infer<typeof orderSchema> {
  let total = 0;
  const firstLeftOut = order.findLastIndex(([, size]) => {
    total += size;
    return total > budget;
  });
  return order.slice(firstLeftOut + 1);
}
