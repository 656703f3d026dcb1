let isClosed = false;

/** Pages connect to the daemon directly, so closing means that none is given a connection from now on. */
export function closeAllTransportSessions(): void {
  isClosed = true;
}

export function isTransportOpen(): boolean {
  return !isClosed;
}

export function assertTransportOpen(): void {
  if (isClosed) throw new Error("Orvane is quitting");
}
