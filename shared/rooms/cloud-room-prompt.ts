import { joinLines } from "../values/one-line";
import { sessionDisplayName } from "./session-label";

/**
 * The prompts that a cloud room sends to a bot's session: first a digest of the messages that the bot has missed, then
 * the message that it should answer. Each is a user message of its own, with a header in its first line.
 */

export interface RoomMessagePrompt {
  readonly room: string;
  readonly seq: number;
  readonly sender: PromptSender;
  /** The number of the message in whose thread this one was written. */
  readonly replyTo: number | null;
  readonly text: string;
}

/** `name` is a person's name or a session's label. */
export interface PromptSender {
  readonly kind: "member" | "session";
  readonly name: string;
}

export function promptSenderName({ kind, name }: PromptSender): string {
  return kind === "session" ? sessionDisplayName(name).name : name;
}

export interface RoomDigestPrompt {
  readonly room: string;
  readonly fromSeq: number;
  readonly toSeq: number;
  readonly count: number;
  readonly lines: readonly DigestLine[];
  /** The number of missed messages that the digest leaves out. */
  readonly more: number;
}

interface DigestLine {
  readonly seq: number;
  readonly sender: PromptSender;
  readonly text: string;
}

/** Separates a prompt's message from the instructions that only the bot should see. The last occurrence counts. */
const ROOM_PROMPT_TRAILER = "\n\n---\n";
const AGENT_SESSION = "agent session ";
const INSTRUCTIONS = "Shared instructions: ";
const QUOTE = "  > ";

const MESSAGE_HEADER = /^\[room ([a-z0-9][a-z0-9._/-]{0,63}) · #(\d+) · from ([^\n]+?)(?:, in thread #(\d+))?\]\n/;
const DIGEST_HEADER = /^\[room ([a-z0-9][a-z0-9._/-]{0,63}) · #(\d+)(?:–#(\d+))? · (\d+) new messages?\]\n/;

/** The maximum number of messages in a digest, not counting those of the thread in which the bot is asked. */
export const MAX_DIGEST_LINES = 20;
/**
 * The maximum length of a quoted message. It is as long as a person's message can be, because bots have no other way to
 * read it.
 */
const MAX_DIGEST_TEXT = 20_000;
/**
 * The maximum length of the quoted first message of a thread. It is short, because the prompt for each message in the
 * thread repeats it.
 */
const MAX_THREAD_START_TEXT = 4000;

export function buildRoomMessage(message: RoomMessagePrompt, note: RoomMessageNote): string {
  const { room, seq, sender, replyTo, text } = message;
  const thread = replyTo === null ? "" : `, in thread #${replyTo}`;
  return `[room ${room} · #${seq} · from ${formatSender(sender)}${thread}]\n${text}${buildTrailer(note)}`;
}

/** The information about the room that a bot receives with each message. */
export interface RoomMessageNote {
  readonly myName: string;
  /** The names with which the other bots can be mentioned, without "@". */
  readonly others: readonly string[];
  readonly instructions: string | null;
  /** The first message of the thread in which the message was written. It can be older than what the bot has seen. */
  readonly threadStart?: MissedMessage | undefined;
}

function buildTrailer({ myName, others, instructions, threadStart }: RoomMessageNote): string {
  // Remove line breaks, because other people choose these names: the text after a line break would look like an
  // instruction.
  const mentions = others.map((name) => `@${joinLines(name)}`).join(", ");
  const lines = [
    `You are "${joinLines(myName)}" in this room. Your last text is posted there, so reply as yourself, to the room.`,
    ...(mentions ? [`To ask another agent, mention it: ${mentions}. Only do so if you need it.`] : []),
    ...(threadStart ? [`The thread is about ${quoteMessage(threadStart, MAX_THREAD_START_TEXT)}`] : []),
    ...(instructions ? [INSTRUCTIONS + quoteLines(instructions)] : []),
  ];
  return ROOM_PROMPT_TRAILER + lines.join("\n");
}

export interface MissedMessage {
  readonly seq: number;
  readonly sender: PromptSender;
  readonly text: string;
  /** Whether the message is in the same thread as the one that the bot should answer. */
  readonly isInThread?: boolean;
}

/** Builds the digest of missed messages. At least one is required. */
export function buildRoomDigest(room: string, missed: readonly [MissedMessage, ...MissedMessage[]]): string {
  const [first] = missed;
  const last = missed.at(-1) ?? first;
  const range = first.seq === last.seq ? `#${first.seq}` : `#${first.seq}–#${last.seq}`;
  // Always include the newest messages of the thread in which the bot is asked, even if many others are newer.
  const inThread = missed.filter(({ isInThread }) => isInThread).slice(-MAX_DIGEST_LINES);
  const quoted = missed.filter(
    (message, index) => index >= missed.length - MAX_DIGEST_LINES || inThread.includes(message),
  );
  const more = missed.length - quoted.length;
  return [
    `[room ${room} · ${range} · ${missed.length} new message${missed.length === 1 ? "" : "s"}]`,
    ...quoted.map((message) => quoteMessage(message, MAX_DIGEST_TEXT)),
    ...(more > 0 ? [`… and ${more} more`] : []),
  ].join("\n");
}

/**
 * Marks the continuation lines of a quoted message. Otherwise, such a line could look like a message of somebody else.
 */
function quoteLines(text: string): string {
  return text.replace(/\r?\n/g, `\n${QUOTE}`);
}

function quoteMessage({ seq, sender, text }: MissedMessage, maxLength: number): string {
  const clipped = text.length > maxLength ? `${text.slice(0, maxLength - 1)}…` : text;
  return `#${seq} ${formatSender(sender).replaceAll(": ", " ")}: ${quoteLines(clipped)}`;
}

function formatSender({ kind, name }: PromptSender): string {
  return (kind === "session" ? AGENT_SESSION : "") + name.replace(/\s+/g, " ");
}

/** Parses a prompt with a single message; undefined for any other text. */
export function parseRoomMessagePrompt(prompt: string): RoomMessagePrompt | undefined {
  const [header, room, seq, from, thread] = MESSAGE_HEADER.exec(prompt) ?? [];
  if (!header || !room || !from) return undefined;
  return {
    room,
    seq: Number(seq),
    sender: parseSender(from),
    replyTo: thread ? Number(thread) : null,
    text: withoutTrailer(prompt.slice(header.length)),
  };
}

/** Returns the room's instructions from a prompt with a single message; empty if there are none. */
export function roomInstructionsOf(prompt: string): string {
  const note = prompt.slice(Math.max(0, prompt.lastIndexOf(ROOM_PROMPT_TRAILER)));
  const at = note.lastIndexOf(`\n${INSTRUCTIONS}`);
  return at < 0 ? "" : note.slice(at + 1 + INSTRUCTIONS.length).replaceAll(`\n${QUOTE}`, "\n");
}

/** Parses a digest; undefined for any other text. */
export function parseRoomDigestPrompt(prompt: string): RoomDigestPrompt | undefined {
  const [header, room, from, to, count] = DIGEST_HEADER.exec(prompt) ?? [];
  if (!header || !room) return undefined;
  const lines: DigestLine[] = [];
  let more = 0;
  for (const entry of withoutTrailer(prompt.slice(header.length)).split(/\n(?! {2}> )/)) {
    const line = entry.replaceAll(`\n${QUOTE}`, "\n");
    const [, seq, sender, text] = /^#(\d+) ([^\n]+?): (.*)$/s.exec(line) ?? [];
    if (sender !== undefined && text !== undefined) lines.push({ seq: Number(seq), sender: parseSender(sender), text });
    more = Number(/^… and (\d+) more$/.exec(line)?.[1] ?? more);
  }
  return { room, fromSeq: Number(from), toSeq: Number(to ?? from), count: Number(count), lines, more };
}

function parseSender(text: string): PromptSender {
  return text.startsWith(AGENT_SESSION)
    ? { kind: "session", name: text.slice(AGENT_SESSION.length) }
    : { kind: "member", name: text };
}

function withoutTrailer(text: string): string {
  const end = text.lastIndexOf(ROOM_PROMPT_TRAILER);
  return (end < 0 ? text : text.slice(0, end)).trim();
}
