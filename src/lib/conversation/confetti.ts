/** A bot can end a reply with this marker. The app hides it and plays confetti. */
const CONFETTI_MARKER = "[[confetti]]";

/** The maximum age of a reply that still triggers confetti when its thread is opened. */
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
