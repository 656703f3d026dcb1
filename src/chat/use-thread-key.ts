import { useState } from "react";

/**
 * A number for each thread that comes on screen, for what begins anew with it. A bot's first thread is made by its first
 * message, and goes on with what stands there already.
 */
export function useThreadKey(botId: string, threadId: string): number {
  const [shown, setShown] = useState({ botId, threadId, key: 0, lastId: "" });
  if (shown.botId === botId && shown.threadId === threadId) return shown.key;
  // The thread before it comes back when no new one could be made.
  const goesOn = shown.botId === botId && shown.threadId === "" && threadId !== shown.lastId;
  const next = { botId, threadId, key: goesOn ? shown.key : shown.key + 1, lastId: shown.threadId };
  setShown(next);
  return next.key;
}
