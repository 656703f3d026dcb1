/** The ids of sessions that this page created or claimed. The platform may briefly return 404 for them. */
const freshSessions = new Set<string>();

export function markSessionFresh(session: string | undefined): void {
  if (session) freshSessions.add(session);
}

export function isFreshSession(session: string): boolean {
  return freshSessions.has(session);
}
