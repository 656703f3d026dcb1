import type { ApprovalCard } from "@/lib/records/card";
import type { ChatMessage } from "@/lib/records/message";
import { jsonRecordOf, textOrUndefined } from "@/lib/tools/json-text";
import { normalizedToolName } from "@/lib/tools/tool-name";
import { isFileEditTool } from "./classify-approval";

/** A line that a tool call would add to a file or remove from it. */
export interface ChangedLine {
  readonly sign: "+" | "-";
  readonly text: string;
}

/**
 * The file change that a pending request would make. The request itself only names the file, so the change is read from
 * the tool call that waits for approval. Returns undefined unless exactly one tool call matches, or if the change is
 * too long to be known in full.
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
  const [call] = calls;
  if (!call?.input || calls.length > 1 || call.summary !== subtitle) return undefined;
  if (normalizedToolName(call.name) === "write") {
    return toChangedLines("+", call.input.slice(call.input.indexOf("\n\n") + 2));
  }
  const { oldString, newString } = jsonRecordOf(call.input) ?? {};
  const [removed, added] = [textOrUndefined(oldString), textOrUndefined(newString)];
  if (removed === undefined && added === undefined) return undefined;
  return [...toChangedLines("-", removed), ...toChangedLines("+", added)];
}

function toChangedLines(sign: ChangedLine["sign"], text: string | undefined): readonly ChangedLine[] {
  return text ? text.split("\n").map((line) => ({ sign, text: line })) : [];
}
