import { isRecord } from "@shared/values/is-record";
import type { ToolCall } from "@/lib/records/tool-call";
import { parseJsonText, textOrUndefined } from "@/lib/tools/json-text";

export interface JsonResult {
  /** The tool's error message, if the call failed. */
  readonly error?: string;
  readonly value: unknown;
}

/** Parses a tool's JSON output and unwraps a `data` or `result` envelope. Returns undefined for other output. */
export function jsonResultOf({ ok, output }: ToolCall): JsonResult | undefined {
  const parsed = parseJsonText(output);
  if (!isRecord(parsed)) return parsed === undefined ? undefined : { value: parsed };
  const hasFailed = ok === false || parsed.ok === false;
  const error = hasFailed ? (errorMessageOf(parsed.error) ?? textOrUndefined(parsed.message)) : undefined;
  const wrapping = ["data", "result"].find((name) => Object.hasOwn(parsed, name));
  return { value: wrapping ? parsed[wrapping] : parsed, ...(error && { error }) };
}

function errorMessageOf(error: unknown): string | undefined {
  return textOrUndefined(isRecord(error) ? error.message : error);
}
