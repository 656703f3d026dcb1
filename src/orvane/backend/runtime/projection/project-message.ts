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
import { toDisplayBrand } from "../display-text/display-brand";
import type { KnownMessage } from "../threads/known-message";
import { rowId } from "../threads/row-ids";
import { questionCardOf } from "./question-card";
import { shownContentText } from "./tools/shown-content";
import { summaryOf } from "./tools/tool-texts";

/**
 * Whether a user message is a steer: one sent while the bot was working. A steer is "seen" once the bot has started a
 * message after it.
 */
export type SteerMark = "none" | "steered" | "seen";

/** The inputs for projecting a message, other than the message itself. */
export interface MessageContext {
  readonly threadId: string;
  /** The id of the last row before the message. */
  readonly parentId: string | null;
  readonly steer: SteerMark;
  readonly toolCallOf: (part: RuntimeToolPart) => ToolCall;
  /** Returns the id of the row that the given row replies to. */
  readonly replyTargetOf: (rowId: string) => string | undefined;
}

/** A row without the fields that depend on its position in the thread (parent, time, turn). */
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

/**
 * Converts a runtime message to rows, each the child of the previous one. Malformed parts are skipped rather than
 * thrown on.
 */
export function projectRuntimeMessage(message: KnownMessage, place: MessageContext): readonly ChatMessage[] {
  const { info, parts } = message;
  const isBot = info.role === "assistant";
  const failure = isBot ? info.error : undefined;
  const marks = isBot ? {} : STEER_MARKS[place.steer];
  const rowIdFor = (shows: string) => rowId(place.threadId, message.shownNumber ?? message.number, shows);
  const rows: ChatMessage[] = [];
  const appendRow = (row: ChatMessage) => rows.push({ ...row, parentId: rows.at(-1)?.id ?? place.parentId });
  const appendContent = (content: Content, at = info.time.created) => {
    const replyToId = place.replyTargetOf(content.id);
    appendRow({ ...content, at, turnId: info.id, ...marks, ...(replyToId && { replyToId }) });
  };
  /** The command of the last tool call, if that has failed. */
  let failedCommand: unknown;
  const addLocalRows = (place: string | undefined) => {
    for (const { row, after } of message.localRows) {
      const isDuplicateError = failure !== undefined && row.id.startsWith("err:");
      // Allowing a command that changes the bot's own setup adds a note at once. Hide the note if the command failed.
      const note = row.kind === "activity" ? row.ruleNote : undefined;
      const isVoidNote = note?.kind === "self" && note.detail === failedCommand;
      if (after === place && !isDuplicateError && !isVoidNote) appendRow(row);
    }
  };

  let texts = 0;
  let tools = 0;
  addLocalRows(undefined);
  for (const part of parts.values()) {
    if (part.type === "text" && isShown(part, info)) {
      appendContent(textContent(part, rowIdFor(texts === 0 ? "text" : `text:${texts}`), info));
      texts += 1;
    } else if (part.type === "tool") {
      for (const content of toolContents(part, rowIdFor(`tool:${tools}`), place.toolCallOf(part)))
        appendContent(content);
      tools += 1;
      failedCommand = part.state.status === "error" && part.state.input?.command;
    } else if (part.type === "reasoning" && part.text.trim()) {
      const isOver = info.time.completed !== undefined || part !== [...parts.values()].at(-1);
      appendContent({
        id: rowIdFor(`reasoning:${part.id}`),
        role: "bot",
        kind: "activity",
        tool: reasoningStepOf(part, isOver),
      });
    } else if (part.type === "file" && isBot && part.url && part.mime.startsWith("image/")) {
      appendContent(imageContent(part, rowIdFor(`file:${part.id}`)));
    }
    addLocalRows(part.id);
  }
  // A turn stopped by the runaway guard already has a warning row, so its abort error is not shown.
  const hasRunawayWarning = message.localRows.some(({ row }) => row.id.startsWith("runaway:"));
  if (failure && !hasRunawayWarning) {
    const text = runtimeErrorText(failure, `${place.threadId} message ${info.id}`);
    appendContent({ id: rowIdFor("error"), role: "bot", kind: "text", text, turnTerminal: true }, info.time.completed);
  }
  addLocalRows("end");
  return isBot && !hasRunawayWarning ? withTurnEnd(rows, info) : rows;
}

/** Marks the final text row of a completed message as the end of the turn, unless tool calls follow. */
function withTurnEnd(rows: readonly ChatMessage[], { id, time, finish }: RuntimeMessageInfo): readonly ChatMessage[] {
  const last = rows.findLast(({ turnId }) => turnId === id);
  if (time.completed === undefined || finish === "tool-calls" || last?.kind !== "text") return rows;
  return rows.map((row) => (row === last ? { ...row, turnTerminal: true, endedAt: time.completed } : row));
}

/** The text shown in the thread for a failed turn. */
export function runtimeErrorText({ name, data }: RuntimeError, context: string): string {
  if (name === "MessageAbortedError") return STOPPED_TEXT;
  return turnErrorText(data?.message || name || "The agent hit an error", context);
}

/** Hides empty parts and the synthetic notes that the client adds to the user's text. */
function isShown({ text, synthetic, ignored }: RuntimeTextPart, { role }: RuntimeMessageInfo): boolean {
  return !synthetic && !ignored && (role === "user" ? text.trim() !== "" : text !== "");
}

function textContent({ text }: RuntimeTextPart, id: string, { role, summary }: RuntimeMessageInfo): Content {
  if (role === "user") return { id, role, kind: "text", text };
  if (summary) return { id, role: "bot", kind: "activity", tool: compactionToolCall(text) };
  const shown = toDisplayBrand(text);
  return { id, role: "bot", kind: "text", text: shown, ...(shown !== text && { sourceText: text }) };
}

function compactionToolCall(text: string): ToolCall {
  return {
    name: "compaction",
    spoken: "Thread compacted",
    ok: true,
    summary: "older messages summarized to free up room",
    output: text,
    fullResult: true,
  };
}

/** The rows for a tool call: the call itself, its question card, and the file or link that a show call displays. */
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

function reasoningStepOf({ text, time }: RuntimeReasoningPart, isOver: boolean): ToolCall {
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

function imageContent({ url, mime }: RuntimeFilePart, id: string): Content {
  return { id, role: "bot", kind: "text", text: "", attachments: [{ kind: "image", path: url, mime }] };
}
