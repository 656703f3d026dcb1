import { useState } from "react";

/**
 * A React key that changes with the open thread. It stays the same when a bot's empty thread gets its id from the first
 * message, so that nothing remounts then.
 */
export function useThreadKey(botId: string, threadId: string): number {
  const [shown, setShown] = useState({ botId, threadId, key: 0, lastId: "" });
  if (shown.botId === botId && shown.threadId === threadId) return shown.key;
  // If creating the thread failed, the previous thread comes back, which does need a new key.
  const isSameThread = shown.botId === botId && shown.threadId === "" && threadId !== shown.lastId;
  const next = { botId, threadId, key: isSameThread ? shown.key : shown.key + 1, lastId: shown.threadId };
  setShown(next);
  return next.key;
}
