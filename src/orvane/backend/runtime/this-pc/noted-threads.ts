/**
 * The threads whose agents have received the full note about this computer since the page loaded. The value identifies
 * what the note depended on: whether apps could be controlled, and the latest summary of the thread.
 */
const noted = new Map<string, string>();
/** The ids of threads whose latest note explained fast mode. */
const notedFastMode = new Set<string>();

/**
 * Returns what the thread's agent already knows about the computer, and records what this turn's note adds. If
 * `circumstances` change, the agent needs a new full note.
 */
export function recordComputerNote(
  threadId: string,
  fastModeOn: boolean,
  circumstances: string,
): { readonly knowsComputer: boolean; readonly knowsFastMode: boolean } {
  const known = { knowsComputer: noted.get(threadId) === circumstances, knowsFastMode: notedFastMode.has(threadId) };
  noted.set(threadId, circumstances);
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
