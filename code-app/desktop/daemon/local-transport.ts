let isClosed = false;

/**
 * Prevents pages from opening new connections to the daemon. Existing connections stay open: they run directly between
 * a page and the daemon, so this process cannot close them.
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
