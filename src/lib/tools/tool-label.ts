import { withoutBidiOverrides } from "@shared/values/bidi-controls";
import { toolLabel as texts } from "@/i18n/en/tool-label";
import { type MessageKey, translate } from "@/lib/language/translate";
import type { ToolCall } from "@/lib/records/tool-call";

const KEYS = new Map(Object.entries(texts).map(([key, text]) => [text as string, key as MessageKey]));

/** Labels that would claim that a failed call has saved a file. */
const SAVED: ReadonlySet<MessageKey | undefined> = new Set<MessageKey>(["toolLabel.savedFile", "toolLabel.wrote"]);

/**
 * Describes what a tool call did, in the current language. The backend labels calls with the English texts of the
 * catalogue's `toolLabel` family; any other label, such as the name of an unknown tool, is shown as it is.
 */
export function toolCallLabel({ spoken, name, ok }: Pick<ToolCall, "spoken" | "name" | "ok">): string {
  const key = KEYS.get(spoken ?? "");
  if (ok === false && SAVED.has(key)) return translate("attach.saveFailed");
  return key ? translate(key) : spoken || name;
}

/**
 * Describes what a tool call worked on, in the current language. Reversed letters are put right, because they could
 * disguise a command or a file name.
 */
export function toolCallSummary({ summary, wording }: Pick<ToolCall, "summary" | "wording">): string | undefined {
  return wording ? translate(wording.key, wording.values) : summary && withoutBidiOverrides(summary);
}
