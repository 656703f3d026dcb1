const MAX_DETAIL_LENGTH = 160;

/** The message that asks a bot to undo its last change to its own setup. */
export function undoSelfSetupRequest(detail: string): string {
  const line = (detail.split("\n")[0] ?? "").trim();
  const shown = line.length > MAX_DETAIL_LENGTH ? `${line.slice(0, MAX_DETAIL_LENGTH - 3)}…` : line;
  const change = shown && ` (${shown})`;
  return `Please undo the change you just made to your own setup${change}, and put it back the way it was.`;
}
