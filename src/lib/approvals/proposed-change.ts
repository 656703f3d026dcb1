import { revealHiddenText } from "@shared/values/reveal-hidden-text";
import type { ApprovalCard } from "@/lib/records/card";
import type { ChatMessage } from "@/lib/records/message";
import { jsonRecordOf, textOrUndefined } from "@/lib/tools/json-text";
import { normalizedToolName } from "@/lib/tools/tool-name";
import { isApprovalMessage } from "./approval-request";
import { isFileEditTool } from "./classify-approval";

/** The length to which the text of a written file is cut, including the "…" at its end. */
export const MAX_WRITTEN_LENGTH = 4000;

/** A line that a tool call would add to a file or remove from it, or a note that there are more lines. */
export interface ChangedLine {
  readonly sign: "+" | "-" | "…";
  readonly text: string;
}

/**
 * The file change that a pending request would make. The request itself only names the file, so the change is read from
 * the tool call that waits for approval. Returns undefined unless exactly one tool call matches, or if the input of an
 * edit was cut.
 */
export function proposedChange(
  { tool, subtitle }: ApprovalCard,
  messages: readonly ChatMessage[],
): readonly ChangedLine[] | undefined {
  if (!isFileEditTool(tool)) return undefined;
  const calls = messages.flatMap((message) =>
    message.kind === "activity" && message.tool.ok === undefined && isFileEditTool(message.tool.name)
      ? [message.tool]
      : [],
  );
  // A tool call that matches no request could belong to this one, with another spelling of the path.
  const requested = new Set<string | undefined>(messages.filter(isApprovalMessage).map(({ card }) => card.subtitle));
  if (!calls.every(({ summary }) => requested.has(summary))) return undefined;
  const [call, ...others] = calls.filter(({ summary }) => summary === subtitle);
  if (!call?.input || others.length > 0) return undefined;
  if (normalizedToolName(call.name) === "write") {
    const text = call.input.slice(call.input.indexOf("\n\n") + 2);
    if (text.length < MAX_WRITTEN_LENGTH || !text.endsWith("…")) return toChangedLines("+", text);
    return [...toChangedLines("+", text.slice(0, -1)), { sign: "…", text: "(cut; the file is longer)" }];
  }
  const { oldString, newString } = jsonRecordOf(call.input) ?? {};
  const [removed, added] = [textOrUndefined(oldString), textOrUndefined(newString)];
  if (removed === undefined && added === undefined) return undefined;
  return [...toChangedLines("-", removed), ...toChangedLines("+", added)];
}

function toChangedLines(sign: ChangedLine["sign"], text: string | undefined): readonly ChangedLine[] {
  // Convert the whole text, not single lines: a long run of blank lines could push the last lines out of view.
  const lines = text ? revealHiddenText(text).split("\n") : [];
  return lines.map((line) => ({ sign, text: line }));
}
