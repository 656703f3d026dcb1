/** Sessions that this page made or claimed: the platform may need a moment before it knows them everywhere. */
const freshSessions = new Set<string>();

export function noteFreshSession(session: string | undefined): void {
  if (session) freshSessions.add(session);
}

export function isFreshSession(session: string): boolean {
  return freshSessions.has(session);
}
