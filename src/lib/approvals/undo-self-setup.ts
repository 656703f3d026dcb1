import type { ChatMessage } from "../records/message";

const REQUEST_START = "Please undo the change you just made to your own setup";
const MAX_DETAIL_LENGTH = 160;
const MAX_QUOTE_LENGTH = 80;

/** The message that asks a bot to undo its last change to its own setup. */
export function undoSelfSetupRequest(detail: string): string {
  const line = (detail.split("\n")[0] ?? "").trim();
  const shown = line.length > MAX_DETAIL_LENGTH ? `${line.slice(0, MAX_DETAIL_LENGTH - 3)}…` : line;
  const change = shown && ` (${shown})`;
  return `${REQUEST_START}${change}, and put it back the way it was.`;
}

/**
 * An undo request as the user sees it, with the display name of the agent's folder. The bot needs the real name. Other
 * texts are returned unchanged.
 */
export function toDisplayUndoRequest(text: string): string {
  return text.startsWith(REQUEST_START) ? text.replace(/\.zendrel(?=\/)/, ".orvane") : text;
}

/**
 * Adds to an undo request which change it means, by quoting the user's message that led to the change. The bot's latest
 * change needs no quote, because the request already says "the change you just made". `noteId` is the message that
 * reports the change.
 */
export function undoRequestFor(request: string, noteId: string, messages: readonly ChatMessage[]): string {
  const byId = new Map(messages.map((message) => [message.id, message]));
  let cause = byId.get(noteId);
  while (cause && cause.role !== "user") cause = byId.get(cause.parentId ?? "");
  const line = (cause?.kind === "text" ? cause.text : "").trim().split("\n")[0] ?? "";
  const isLast = cause === messages.findLast(({ role }) => role === "user");
  if (!line || (isLast && !line.startsWith(REQUEST_START))) return request;
  const quote = line.length > MAX_QUOTE_LENGTH ? `${line.slice(0, MAX_QUOTE_LENGTH)}…` : line;
  return `${request} I mean the change after I wrote “${quote}”.`;
}
