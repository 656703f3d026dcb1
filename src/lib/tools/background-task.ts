import type { ToolCall } from "@/lib/records/tool-call";
import { jsonRecordOf } from "./json-text";
import { normalizedToolName } from "./tool-name";

/** Detects the `background` argument in truncated inputs, which are no longer valid JSON. */
const BACKGROUND_FLAG_PATTERN = /(?:^|[{,])\s*"background"\s*:\s*true\s*(?=[,}]|$)/;
const HAS_FINISHED = /<task_result>|<(?:task|subagent)\b[^<>]*\sstate\s*=\s*["']?completed\b/i;

/** Whether a call started a background task that has not reported its result yet. */
export function isBackgroundTaskPending({ name, ok, input = "", output = "" }: ToolCall): boolean {
  if (!ok || !/^(?:task|subagent)$/.test(normalizedToolName(name))) return false;
  const args = jsonRecordOf(input);
  const isInBackground = args ? args.background === true : BACKGROUND_FLAG_PATTERN.test(input);
  return isInBackground && !HAS_FINISHED.test(output);
}
