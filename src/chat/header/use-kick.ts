import { reasonOf } from "@shared/errors/reason";
import type { Bot } from "@/lib/records/bot";
import { kickThread } from "@/lib/threads/kick-thread";
import { useDispatch } from "@/store";

/** Kicks the bot's open thread from a menu that has closed by then, so a failure goes to the error banner. */
export function useKick({ id, threadId }: Bot): () => void {
  const dispatch = useDispatch();
  return () => void kickThread(id, threadId).catch((error) => dispatch({ type: "error", message: reasonOf(error) }));
}
