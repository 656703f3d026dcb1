import { currentLanguage } from "@/lib/language/translate";
import { tokenCountLabel } from "@/lib/models/token-count";
import type { ThreadUsage } from "@/lib/records/task";
import { usageMark } from "@/lib/usage/usage";

/** A thread's token counts as text: the short total and the exact parts. Undefined if it has used none. */
export function tokenUsage(usage: ThreadUsage | undefined) {
  const label = usage && tokenCountLabel(usage.input + usage.output);
  if (!usage || !label) return undefined;
  const format = (tokens: number) => tokens.toLocaleString(currentLanguage()) + usageMark(usage);
  return { label: label + usageMark(usage), input: format(usage.input), output: format(usage.output) };
}
