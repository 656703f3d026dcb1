/** The ids of threads whose agents have received the full note about this computer since the page loaded. */
const noted = new Set<string>();
/** The ids of threads whose latest note explained fast mode. */
const notedFastMode = new Set<string>();

/** Returns what the thread's agent already knows about the computer, and records what this turn's note adds. */
export function recordComputerNote(
  threadId: string,
  fastModeOn: boolean,
): { readonly knowsComputer: boolean; readonly knowsFastMode: boolean } {
  const known = { knowsComputer: noted.has(threadId), knowsFastMode: notedFastMode.has(threadId) };
  noted.add(threadId);
  if (fastModeOn) notedFastMode.add(threadId);
  else notedFastMode.delete(threadId);
  return known;
}

/**
 * Discards what the thread's agent knows about the computer. Call it when the thread moves to the cloud, where the
 * agent is told that earlier notes no longer apply.
 */
export function forgetComputerNotes(threadId: string): void {
  noted.delete(threadId);
  notedFastMode.delete(threadId);
}
