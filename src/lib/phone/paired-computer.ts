import { deleteSecret } from "@/lib/session/secrets";
import { removeStored } from "@/lib/storage/stored";

/**
 * The storage entries of a phone that is paired with a computer: the pairing's secret key, and the cached chats that
 * are encrypted with it.
 */
export const IDE_PAIRING_SECRET = "ide.pairing";
export const IDE_CHAT_CACHE_KEY = "orvane.ide.chat-cache.v1";

export async function forgetPairedComputer(): Promise<void> {
  removeStored(IDE_CHAT_CACHE_KEY);
  await deleteSecret(IDE_PAIRING_SECRET);
}
