import { capitalize } from "@shared/values/capitalize";
import { translate } from "@/lib/language/translate";

const LABELS = new Map([["xhigh", "Extra high"]]);

/** The display name of an effort level; undefined means the model's default. */
export function effortLabel(level: string | undefined): string {
  if (!level) return translate("composer.effort.default");
  return LABELS.get(level) ?? capitalize(level);
}
