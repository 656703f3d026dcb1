import type {
  RuntimeError,
  RuntimeFilePart,
  RuntimeMessageInfo,
  RuntimeReasoningPart,
  RuntimeTextPart,
  RuntimeToolPart,
} from "@shared/runtime/messages";
import type { ActivityMessage, ChatMessage, OptionsMessage, TextMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import { STOPPED_TEXT, turnErrorText } from "@/lib/turn-errors/turn-error-text";
import type { KnownMessage } from "../threads/conversation";
import { rowId } from "../threads/row-ids";
import { toDisplayBrand } from "../wording/display-brand";
import { questionCardOf } from "./question-card";
import { shownContentText } from "./tools/shown-content";
import { summaryOf } from "./tools/tool-texts";

/** A steer is a message that the person wrote while the bot was working; it is "seen" once the bot went on after it. */
export type SteerMark = "none" | "steered" | "seen";

/** What a message's rows depend on beside the message. */
export interface MessagePlace {
  readonly threadId: string;
  /** The last row before the message. */
  readonly parentId: string | null;
  readonly steer: SteerMark;
  readonly toolCallOf: (part: RuntimeToolPart) => ToolCall;
  /** The row that a row replies to. */
  readonly replyTargetOf: (rowId: string) => string | undefined;
}

/** What a part says, before it has its place in the thread. */
type Content = { readonly id: string } & (
  | Pick<TextMessage, "role" | "kind" | "text" | "sourceText" | "attachments" | "turnTerminal">
  | Pick<ActivityMessage, "role" | "kind" | "tool">
  | Pick<OptionsMessage, "role" | "kind" | "card">
);

const STEER_MARKS: Readonly<Record<SteerMark, Pick<TextMessage, "steered" | "steerAck">>> = {
  none: {},
  steered: { steered: true },
  seen: { steered: true, steerAck: true },
};

const SHOW_TOOL = /^(?:mcp__)?(?:oc[-_])?show(?:[-_]user)?$/i;

/** The rows of a message, each hanging on the one before it. Odd data gives no row, and never a failure. */
export function projectRuntimeMessage(message: KnownMessage, place: MessagePlace): readonly ChatMessage[] {
  const { info, parts } = message;
  const isBot = info.role === "assistant";
  const failure = isBot ? info.error : undefined;
  const marks = isBot ? {} : STEER_MARKS[place.steer];
  const idOf = (shows: string) => rowId(place.threadId, message.shownNumber ?? message.number, shows);
  const rows: ChatMessage[] = [];
  const hang = (row: ChatMessage) => rows.push({ ...row, parentId: rows.at(-1)?.id ?? place.parentId });
  const add = (content: Content, at = info.time.created) => {
    const replyToId = place.replyTargetOf(content.id);
    hang({ ...content, at, turnId: info.id, ...marks, ...(replyToId && { replyToId }) });
  };
  const addOwnRows = (place: string | undefined) => {
    for (const { row, after } of message.ownRows) {
      const isToldBelow = failure !== undefined && row.id.startsWith("err:");
      if (after === place && !isToldBelow) hang(row);
    }
  };

  let texts = 0;
  let tools = 0;
  addOwnRows(undefined);
  for (const part of parts.values()) {
    if (part.type === "text" && isShown(part, info)) {
      add(textContent(part, idOf(texts === 0 ? "text" : `text:${texts}`), info));
      texts += 1;
    } else if (part.type === "tool") {
      for (const content of toolContents(part, idOf(`tool:${tools}`), place.toolCallOf(part))) add(content);
      tools += 1;
    } else if (part.type === "reasoning" && part.text.trim()) {
      const isOver = info.time.completed !== undefined || part !== [...parts.values()].at(-1);
      add({ id: idOf(`reasoning:${part.id}`), role: "bot", kind: "activity", tool: thoughtOf(part, isOver) });
    } else if (part.type === "file" && isBot && part.url && part.mime.startsWith("image/")) {
      add(pictureContent(part, idOf(`file:${part.id}`)));
    }
    addOwnRows(part.id);
  }
  // Whoever stopped a bot that went in circles says so in a row of its own.
  const isToldOtherwise = message.ownRows.some(({ row }) => row.id.startsWith("runaway:"));
  if (failure && !isToldOtherwise) {
    const text = runtimeErrorText(failure, `${place.threadId} message ${info.id}`);
    add({ id: idOf("error"), role: "bot", kind: "text", text, turnTerminal: true }, info.time.completed);
  }
  addOwnRows("end");
  return isBot && !isToldOtherwise ? withTurnEnd(rows, info) : rows;
}

/** A turn ends with the text that the bot ends its message with, unless it goes on with tools. */
function withTurnEnd(rows: readonly ChatMessage[], { id, time, finish }: RuntimeMessageInfo): readonly ChatMessage[] {
  const last = rows.findLast(({ turnId }) => turnId === id);
  if (time.completed === undefined || finish === "tool-calls" || last?.kind !== "text") return rows;
  return rows.map((row) => (row === last ? { ...row, turnTerminal: true } : row));
}

/** What a failed turn leaves in the thread. */
export function runtimeErrorText({ name, data }: RuntimeError, context: string): string {
  if (name === "MessageAbortedError") return STOPPED_TEXT;
  return turnErrorText(data?.message || name || "The agent hit an error", context);
}

/** Notes that the client put around the person's words are not shown. */
function isShown({ text, synthetic, ignored }: RuntimeTextPart, { role }: RuntimeMessageInfo): boolean {
  return !synthetic && !ignored && (role === "user" ? text.trim() !== "" : text !== "");
}

function textContent({ text }: RuntimeTextPart, id: string, { role, summary }: RuntimeMessageInfo): Content {
  if (role === "user") return { id, role, kind: "text", text };
  if (summary) return { id, role: "bot", kind: "activity", tool: compactionOf(text) };
  const shown = toDisplayBrand(text);
  return { id, role: "bot", kind: "text", text: shown, ...(shown !== text && { sourceText: text }) };
}

function compactionOf(text: string): ToolCall {
  return {
    name: "compaction",
    spoken: "Thread compacted",
    ok: true,
    summary: "older messages summarized to free up room",
    output: text,
    fullResult: true,
  };
}

/** The call itself, the question it asks, and what it showed to the person. */
function toolContents(part: RuntimeToolPart, id: string, tool: ToolCall): Content[] {
  const card = questionCardOf(part);
  const hasShown = part.state.status === "completed" && SHOW_TOOL.test(part.tool);
  const shown = hasShown ? shownContentText(part.state.input) : null;
  return [
    { id, role: "bot", kind: "activity", tool },
    ...(card ? [{ id: `ask:tool:${part.id}`, role: "bot", kind: "options", card } as const] : []),
    ...(shown ? [{ id: `${id}:shown`, role: "bot", kind: "text", text: shown } as const] : []),
  ];
}

function thoughtOf({ text, time }: RuntimeReasoningPart, isOver: boolean): ToolCall {
  const isTimed = time?.end !== undefined && time.end >= time.start;
  return {
    name: "reasoning",
    spoken: "Thought",
    ...(isOver && { ok: true }),
    summary: summaryOf(text),
    output: text,
    fullResult: true,
    ...(isTimed ? { durationMs: (time.end ?? 0) - time.start } : time && { startedAt: time.start }),
  };
}

function pictureContent({ url, mime }: RuntimeFilePart, id: string): Content {
  return { id, role: "bot", kind: "text", text: "", attachments: [{ kind: "image", path: url, mime }] };
}
