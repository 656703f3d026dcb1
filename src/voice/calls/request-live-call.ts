const listeners = new Set<(botId: string) => void>();

/** Asks the chat screen of a bot to open a call with it. Does nothing if that screen is not shown. */
export function requestLiveCall(botId: string): void {
  for (const open of [...listeners]) open(botId);
}

export function onLiveCallRequest(open: (botId: string) => void): () => void {
  listeners.add(open);
  return () => listeners.delete(open);
}
