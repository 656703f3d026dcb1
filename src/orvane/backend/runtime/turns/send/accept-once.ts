import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { requestResult, withStore } from "@/lib/storage/database";

const DATABASE = "orvanebot.sends";
const STORE = "accepted";
/** The database key for the send ids that any window of this device has accepted, oldest first. */
const KEY = "ids";
const MAX_IDS = 500;

const idsSchema = z.array(z.string()).catch([]);

/**
 * Runs `accept` unless a window has already accepted this send id, in which case it returns undefined. The id counts
 * only once `accept` has succeeded, so a send that failed or whose page closed can be retried.
 */
export async function acceptOnce<Result>(
  sendId: string | undefined,
  accept: () => Promise<Result>,
): Promise<Result | undefined> {
  if (!sendId) return accept();
  const acceptUnlessKnown = async () => {
    if (
      (
        await withAcceptedSends("readonly", readIds).catch(
          ignored("without storage, only this page knows the id", [] as string[]),
        )
      ).includes(sendId)
    )
      return undefined;
    const result = await accept();
    const storeSendId = async (store: IDBObjectStore) =>
      store.put([...(await readIds(store)), sendId].slice(-MAX_IDS), KEY);
    await withAcceptedSends("readwrite", storeSendId).catch(ignored("without storage, sending still works"));
    return result;
  };
  return globalThis.navigator?.locks?.request(`orvanebot.accept.${sendId}`, acceptUnlessKnown) ?? acceptUnlessKnown();
}

/** Runs `work` on the database of accepted sends. Resolves once its changes would survive a crash. */
export function withAcceptedSends<Value>(
  mode: "readonly" | "readwrite",
  work: (store: IDBObjectStore) => Promise<Value>,
): Promise<Value> {
  return withStore(DATABASE, STORE, mode, work);
}

async function readIds(store: IDBObjectStore): Promise<string[]> {
  return idsSchema.parse(await requestResult(store.get(KEY)));
}
