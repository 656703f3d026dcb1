/** In German dates such as "1. April", Markdown takes the day for the number of a list item. */
const MONTH = "(?:Januar|Jänner|Februar|März|April|Mai|Juni|Juli|August|September|Oktober|November|Dezember)(?!\\p{L})";
const MONTH_PATTERN = new RegExp(`^${MONTH}`, "u");
const ITEM_DATE_PATTERN = new RegExp(`^([ \\t>]*(?:[-+*]|\\d{1,9}[.)])[ \\t]+\\d{1,2})\\.(?=[ \\t]+${MONTH})`, "gmu");

/** Whether the text of a numbered list item begins with a month, so that its number is the day of a date. */
export function beginsWithMonth(text: string): boolean {
  return MONTH_PATTERN.test(text);
}

/** Escapes the day in "- 14. März", which would begin a list in the list item. `text` must not contain code. */
export function escapeItemDates(text: string): string {
  return text.replace(ITEM_DATE_PATTERN, "$1\\.");
}
