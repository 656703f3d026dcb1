import { deleteSecret } from "@/lib/session/secrets";
import { removeStored } from "@/lib/storage/stored";

/** What this phone keeps of the computer with which it is paired: the key, and the chats that only the key opens. */
export const IDE_PAIRING_SECRET = "ide.pairing";
export const IDE_CHAT_CACHE_KEY = "orvane.ide.chat-cache.v1";

export async function forgetPairedComputer(): Promise<void> {
  removeStored(IDE_CHAT_CACHE_KEY);
  await deleteSecret(IDE_PAIRING_SECRET);
}
