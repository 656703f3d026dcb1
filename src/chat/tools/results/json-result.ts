import type { ToolCall } from "@/lib/records/tool-call";
import { isJsonRecord, parseJsonText, textIn } from "@/lib/tools/json-text";

export interface JsonResult {
  /** Why the call failed, in the tool's words. */
  readonly problem?: string;
  readonly value: unknown;
}

/** What a tool answered as JSON, without the wrapping that many put around it; nothing for any other answer. */
export function jsonResultOf({ ok, output }: ToolCall): JsonResult | undefined {
  const answer = parseJsonText(output);
  if (!isJsonRecord(answer)) return answer === undefined ? undefined : { value: answer };
  const hasFailed = ok === false || answer.ok === false;
  const problem = hasFailed ? (problemIn(answer.error) ?? textIn(answer.message)) : undefined;
  const wrapping = ["data", "result"].find((name) => Object.hasOwn(answer, name));
  return { value: wrapping ? answer[wrapping] : answer, ...(problem && { problem }) };
}

function problemIn(error: unknown): string | undefined {
  return textIn(isJsonRecord(error) ? error.message : error);
}
