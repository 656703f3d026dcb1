import {
  parseRoomDigestPrompt,
  parseRoomMessagePrompt,
  type RoomMessagePrompt,
  roomInstructionsOf,
} from "@shared/rooms/cloud-room-prompt";
import { originalPath } from "@shared/rooms/linked-files";
import { type RoomPrompt, readRoomPrompt } from "@shared/rooms/room-note";
import type { RuntimeMessage } from "@shared/runtime/messages";
import { parseWebhookTask } from "@shared/triggers/webhook-prompt";
import { capitalize } from "@shared/values/capitalize";
import { unescapeAttribute } from "@shared/values/escape-html";
import { stripVoiceMessageNote } from "@shared/voice/voice-message-note";
import { readPreviousRun } from "./previous-run";
import { absolutePath } from "./tools/paths";

/** The content of a user message, without the markup that the app adds. */
export interface Request {
  readonly from: "user" | "bot" | "room";
  readonly text: string;
  /** Long texts that the user attached. */
  readonly pasted: string;
  /** Names of attached files. */
  readonly files: readonly string[];
  /** Maps the name of each attached file to its path. */
  readonly filePaths?: ReadonlyMap<string, string>;
  /** The result that the previous run of the same routine reported. */
  readonly previousRun?: string | undefined;
  /** The content of the note that the app adds to a group chat's message. */
  readonly room?: RoomPrompt;
  readonly cloudRoom?: CloudRoomPrompt;
}

export interface CloudRoomPrompt extends RoomMessagePrompt {
  readonly instructions: string;
}

const FROM_BOT =
  /^\[(?:Message from|Delegated by|Thread opened by) @(?:.{1,200}?, another bot in this [^\]]*|[^\]]*)\]\s*/;
/** Matches the earlier conversation that a branched thread begins with. The agent must not repeat its requests. */
const BRANCHED_FROM = /^[^\n]*\n\n<earlier>\n.*\n<\/earlier>\s*(?:From here:\s*)?/s;
const PASTED = /^<pasted-text index="\d+">\n(.*?)(?:\n<\/pasted-text>$|(?!.))/gms;
const ATTACHED = /^<attached-(?:image|file)[ \t]+path="([^"]*)"(?:[ \t]+name="([^"]*)")?[ \t]*\/>[ \t]*$/gm;

export function readRequest(message: RuntimeMessage): Request {
  const texts = message.parts.filter((part) => part.type === "text");
  const said = texts.flatMap(({ text, synthetic }) => (synthetic ? [] : text)).join("\n");
  const previousRun = texts.flatMap(({ text, synthetic }) => (synthetic && readPreviousRun(text)) || [])[0];
  const webhook = parseWebhookTask(said);
  // Ignore everything but the task: the webhook's data may come from anyone, so it must not be treated as a request.
  if (webhook) return { from: "user", text: webhook.task, pasted: "", files: [], previousRun };
  const room = readRoomPrompt(said);
  const roomMessage = parseRoomMessagePrompt(said);
  const cloudRoom = roomMessage && { ...roomMessage, instructions: roomInstructionsOf(said) };
  const inner = room?.text ?? roomMessage?.text ?? said;
  // Remove pasted text first: it could contain the end of the earlier conversation, followed by requests.
  const typed = inner.replace(FROM_BOT, "").replace(PASTED, "").replace(BRANCHED_FROM, "");
  const files = Array.from(typed.matchAll(ATTACHED), ([, path = "", name]) => {
    return [unescapeAttribute(name || path), unescapeAttribute(path)] as const;
  });
  return {
    from: room || cloudRoom ? "room" : FROM_BOT.test(inner) ? "bot" : "user",
    text: stripVoiceMessageNote(typed.replace(ATTACHED, "")).replace(/^🎤 /u, "").trimEnd(),
    pasted: Array.from(inner.matchAll(PASTED), ([, text]) => text).join("\n\n"),
    files: files.map(([name]) => name),
    filePaths: new Map(files),
    previousRun,
    ...(room && { room }),
    ...(cloudRoom && { cloudRoom }),
  };
}

/**
 * Returns the path of the latest file that was attached under this name. A file that another bot has handed over is
 * also found by the path that it has there.
 */
export function findAttachedFile(name: string, messages: readonly RuntimeMessage[]): string | undefined {
  const wanted = absolutePath(name);
  const paths = messages.map((message) => {
    const { filePaths } = message.info.role === "user" ? readRequest(message) : {};
    return filePaths?.get(name) ?? [...(filePaths?.values() ?? [])].findLast((path) => originalPath(path) === wanted);
  });
  return paths.findLast((path) => path !== undefined);
}

/** Whether a message only informs the bot about messages that it missed in a cloud room. It contains no request. */
export function isRoomDigest({ parts: [part] }: RuntimeMessage): boolean {
  return part?.type === "text" && parseRoomDigestPrompt(part.text) !== undefined;
}

const MAX_TITLE_LENGTH = 50;

/** Derives a short conversation title from a message. */
export function deriveTitle({ text, files }: Request): string {
  const [first = files[0] ?? "", second = ""] = text.split("\n").filter((line) => line.trim());
  const line = first.trimEnd().endsWith(":") ? `${first} ${second}` : first;
  const plain = line
    .replace(/^🎙️/u, "") // Marks the transcript of a live call.
    // Remove Markdown and HTML, but keep the signs in code and names, such as those in `my_notes.txt` and "C#".
    .replace(/`([^`]*)`?|<\/?[a-z][^<>]*>|["“”*]|^#+ /gi, "$1")
    .replace(/\s+/g, " ")
    .replace(/(?<![\s:.])[\s:.]+$/, "")
    .trim();
  // Omit a word that the length limit cuts off, unless it is long: it may be a URL, or a sentence in a language without
  // spaces.
  const short =
    plain.length <= MAX_TITLE_LENGTH ? plain : `${plain.slice(0, MAX_TITLE_LENGTH).replace(/\s+\S{0,20}$/, "")}…`;
  return capitalize(short);
}
