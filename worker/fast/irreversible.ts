import type { FastControl } from "./surface";

/** Matches labels of buttons that pay, order, book, send, post or delete. */
const DEFINITE =
  /\b(pay|paypal|buy|purchase|order|book|reserve|rent|donate|transfer|withdraw|bid|subscribe|send|post|publish|tweet|reply|delete|erase|destroy|apply now|place bid|(?:zahlungspflichtig )?bestellen|kaufen|bezahlen|zahlen|buchen|reservieren|senden|absenden|verschicken|löschen|veröffentlichen)\b/i;

/** Matches labels such as "Confirm", whose effect depends on the page. */
const DOUBTFUL =
  /^(?:ok|okay|yes|confirm|submit|continue|finish|done|complete|accept|agree|save and|proceed|finali[sz]e|ja|bestätigen|weiter|fertig|abschließen|übernehmen)\b/i;

/** A stricter pattern for links, because most links only lead to a page about the topic, such as "Order history". */
const DEFINITE_LINK = /\b(pay now|buy now|order now|place order|delete|löschen|send now|publish now)\b/i;

/** Whether pressing a control is irreversible; "unknown" if its label is ambiguous. */
export function isIrreversible({ role, label }: Pick<FastControl, "role" | "label">): boolean | "unknown" {
  if (["textbox", "searchbox", "combobox", "checkbox", "radio", "option", "tab"].includes(role)) return false;
  if (role === "link") return DEFINITE_LINK.test(label);
  if (DEFINITE.test(label)) return true;
  return DOUBTFUL.test(label.trim()) ? "unknown" : false;
}
