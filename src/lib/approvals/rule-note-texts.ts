import { ruleNote as texts } from "@/i18n/en/rule-note";
import { type MessageKey, translate } from "@/lib/language/translate";
import type { NoteWording } from "@/lib/records/message";

const ACTION_KEYS = new Map(
  Object.entries(texts)
    .filter(([key]) => key.startsWith("ruleNote.action."))
    .map(([key, text]) => [text as string, key as MessageKey]),
);

/**
 * The texts of a note in the current language. The backend names common actions with the catalogue's English texts,
 * which are translated here. Any other action, such as "Send email with Gmail", is shown as it is.
 */
export function ruleNoteTexts({ text, detail, values }: NoteWording): {
  readonly text: string;
  readonly detail: string;
} {
  const { action = "" } = values;
  const key = ACTION_KEYS.get(action);
  return {
    text: translate(text as MessageKey, { ...values, action: key ? translate(key) : action }),
    detail: translate(detail),
  };
}
