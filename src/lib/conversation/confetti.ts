/** A bot may end a reply with this; the app plays confetti and hides it. */
export const CONFETTI_MARKER = "[[confetti]]";

/** What bots are told about it. */
export const CONFETTI_INSTRUCTION = `[Orvane app] When a result is a genuine win worth celebrating (a launch, a long task finished, a big fix landed), you may end your reply with ${CONFETTI_MARKER} on its own line. The app plays confetti and hides the marker. Use it rarely; never for routine replies.`;
