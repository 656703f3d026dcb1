/**
 * The threads whose agents have received the full note about this computer since the page loaded, by id. The value is
 * whether that note explained how to use apps.
 */
const noted = new Map<string, boolean>();
/** The ids of threads whose latest note explained fast mode. */
const notedFastMode = new Set<string>();

/** Returns what the thread's agent already knows about the computer, and records what this turn's note adds. */
export function recordComputerNote(
  threadId: string,
  fastModeOn: boolean,
  canUseApps: boolean,
): { readonly knowsComputer: boolean; readonly knowsFastMode: boolean } {
  // A note from before the user turned on the control of apps says that it is off.
  const knowsComputer = canUseApps ? noted.get(threadId) === true : noted.has(threadId);
  const known = { knowsComputer, knowsFastMode: notedFastMode.has(threadId) };
  if (!knowsComputer) noted.set(threadId, canUseApps);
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
