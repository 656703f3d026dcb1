import { parseRoomDigestPrompt, parseRoomMessagePrompt, promptSenderName } from "@shared/rooms/cloud-room-prompt";
import { readRoomPrompt } from "@shared/rooms/room-note";

interface QuotedLine {
  readonly sender: string;
  readonly text: string;
}

/** A message that a room has sent into a bot's thread, parsed for display. */
export type RoomPromptView =
  | {
      readonly kind: "message";
      readonly room: string;
      readonly seq: number;
      /** The number of the message that this one replies to; null in the main conversation. */
      readonly replyTo: number | null;
      readonly sender: string;
      /** Whether the sender is a bot. */
      readonly agent: boolean;
      readonly text: string;
    }
  | {
      /** A message from a group chat, with the earlier messages that the bot had missed. */
      readonly kind: "turn";
      readonly room: string;
      readonly missed: readonly QuotedLine[];
      readonly text: string;
    }
  | {
      /** The messages that the bot had missed in a cloud room. */
      readonly kind: "digest";
      readonly room: string;
      readonly range: string;
      readonly count: number;
      readonly lines: readonly (QuotedLine & { readonly seq: number })[];
      /** The number of missed messages that the digest leaves out. */
      readonly more: number;
    };

/** Parses a user message that a room wrote; undefined for any other text. */
export function parseRoomPrompt(text: string): RoomPromptView | undefined {
  if (!/^(?:\[room |<room name=)/.test(text)) return undefined;
  const message = parseRoomMessagePrompt(text);
  if (message) {
    const { sender, ...shown } = message;
    return { kind: "message", ...shown, sender: promptSenderName(sender), agent: sender.kind === "session" };
  }
  const turn = parseTurn(text);
  if (turn) return turn;
  const digest = parseRoomDigestPrompt(text);
  if (!digest) return undefined;
  const { room, fromSeq, toSeq, count, lines, more } = digest;
  return {
    kind: "digest",
    room,
    range: fromSeq === toSeq ? `#${fromSeq}` : `#${fromSeq}–#${toSeq}`,
    count,
    lines: lines.map(({ seq, sender, text }) => ({ seq, sender: promptSenderName(sender), text })),
    more,
  };
}

function parseTurn(text: string): RoomPromptView | undefined {
  const room = /^<room name="([^"\n]*)"[^\n]*>\n/.exec(text)?.[1];
  const prompt = room === undefined ? undefined : readRoomPrompt(text);
  if (room === undefined || !prompt) return undefined;
  // A bot on a new computer gets the whole conversation instead of the missed messages. Leave it out, because the bot's
  // thread shows it anyway.
  const missed = text.includes("\nRecent messages you missed:\n") ? prompt.missed : [];
  return {
    kind: "turn",
    room,
    missed: missed.map(({ from = "User", text }) => ({ sender: from, text })),
    text: prompt.text.trim(),
  };
}
