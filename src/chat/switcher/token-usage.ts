import { currentLanguage } from "@/lib/language/translate";
import { tokenCountLabel } from "@/lib/models/token-count";
import type { TurnUsage } from "@/lib/records/task";

/** A thread's token counts as text: the short total and the exact parts. Undefined if it has used none. */
export function tokenUsage(usage: TurnUsage | undefined) {
  const label = usage && tokenCountLabel(usage.input + usage.output);
  if (!usage || !label) return undefined;
  const locale = currentLanguage();
  return { label, input: usage.input.toLocaleString(locale), output: usage.output.toLocaleString(locale) };
}
