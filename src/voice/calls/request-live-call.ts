const listeners = new Set<(botId: string) => void>();

/** Opens a call with a bot. Does nothing where no `LiveCallHost` is mounted, as in a remote client. */
export function requestLiveCall(botId: string): void {
  for (const open of [...listeners]) open(botId);
}

export function onLiveCallRequest(open: (botId: string) => void): () => void {
  listeners.add(open);
  return () => listeners.delete(open);
}
