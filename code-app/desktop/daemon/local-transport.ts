let isClosed = false;

/**
 * Prevents pages from getting new connections to the daemon. Existing ones are direct, so they cannot be closed here.
 */
export function closeAllTransportSessions(): void {
  isClosed = true;
}

export function isTransportOpen(): boolean {
  return !isClosed;
}

export function assertTransportOpen(): void {
  if (isClosed) throw new Error("Orvane is quitting");
}
