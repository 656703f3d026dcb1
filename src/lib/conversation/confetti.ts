/** A bot may end a reply with this; the app plays confetti and hides it. */
const CONFETTI_MARKER = "[[confetti]]";

/** Opening a thread still plays confetti for a reply younger than this. */
export const CONFETTI_WINDOW_MS = 30_000;

/** The prompt text that explains the marker to bots. */
export const CONFETTI_INSTRUCTION = `[Orvane app] When a result is a genuine win worth celebrating (a launch, a long task finished, a big fix landed), you may end your reply with ${CONFETTI_MARKER} on its own line. The app plays confetti and hides the marker. Use it rarely; never for routine replies.`;

const OPENING = "[[";

export function endsWithConfetti(text: string): boolean {
  return text.trimEnd().endsWith(CONFETTI_MARKER);
}

/** Removes a trailing marker, including a partial one that is still streaming. */
export function stripConfettiMarker(text: string): string {
  const end = text.trimEnd();
  const start = end.lastIndexOf(OPENING);
  if (start < 0 || !CONFETTI_MARKER.startsWith(end.slice(start))) return text;
  return end.slice(0, start).trimEnd();
}
