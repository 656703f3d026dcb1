import { translate } from "@/lib/language/translate";
import type { ToolCall } from "@/lib/records/tool-call";
import { followUpsOf } from "./follow-ups";

export interface CallStatus {
  readonly isRunning: boolean;
  readonly hasFailed: boolean;
  readonly text: string;
  /** The placeholder shown when the call has no output. */
  readonly withoutResult: string;
}

export function callStatus(tool: ToolCall): CallStatus {
  const isRunning = tool.ok === undefined;
  const hasFailed = tool.ok === false;
  if (isRunning) {
    return {
      isRunning,
      hasFailed,
      text: translate("toolDetail.running"),
      withoutResult: translate("toolDetail.waiting"),
    };
  }
  if (followUpsOf(tool).isInBackground) {
    const withoutResult = translate("toolDetail.backgroundHint");
    return { isRunning, hasFailed, text: translate("toolDetail.background"), withoutResult };
  }
  const text = translate(hasFailed ? "toolDetail.failed" : "toolDetail.completed");
  return { isRunning, hasFailed, text, withoutResult: translate("toolDetail.noOutput") };
}
