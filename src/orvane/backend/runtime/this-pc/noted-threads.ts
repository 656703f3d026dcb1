/** The threads whose agents have received the full note about this computer since the page loaded. */
const noted = new Set<string>();
/** Those whose latest note explained fast mode. */
const notedFastMode = new Set<string>();

/** Returns what the thread's agent has been told so far, and records what it is told now. */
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

/** Call it when a thread moves to the cloud, where its agent is told that the earlier notes no longer apply. */
export function forgetComputerNotes(threadId: string): void {
  noted.delete(threadId);
  notedFastMode.delete(threadId);
}
