import { reasonOf } from "@shared/errors/reason";
import type { Bot } from "@/lib/records/bot";
import { kickThread } from "@/lib/threads/kick-thread";
import { useDispatch } from "@/store";

/**
 * Returns a function that reconnects or restarts the bot's open thread. The menu that calls it closes at once, so a
 * failure is shown in the error banner.
 */
export function useKick({ id, threadId }: Bot): () => void {
  const dispatch = useDispatch();
  return () => void kickThread(id, threadId).catch((error) => dispatch({ type: "error", message: reasonOf(error) }));
}
