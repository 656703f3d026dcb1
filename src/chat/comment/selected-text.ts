/** The maximum length of a quote. Whole sections must fit, because the bot may change only the text that is quoted. */
const NOTE_QUOTE_MAX = 20_000;

/** Selected text in a reply, with the viewport position of its top right corner. */
export interface SelectedText {
  readonly quote: string;
  readonly messageId: string;
  readonly right: number;
  readonly top: number;
}

/** Returns the selected text as the browser would copy it, with formulas as TeX source. */
export function copiedQuote(): string {
  const copy = new ClipboardEvent("copy", { clipboardData: new DataTransfer() });
  document.dispatchEvent(copy);
  const text = copy.clipboardData?.getData("text/plain") || String(document.getSelection());
  return text.trim().slice(0, NOTE_QUOTE_MAX);
}

/** The current selection, if it starts in a reply's text and is at least partly visible. */
export function selectedText(): SelectedText | undefined {
  const selection = document.getSelection();
  const quote = selection?.toString().trim().slice(0, NOTE_QUOTE_MAX);
  if (!quote || !selection?.rangeCount) return undefined;
  const range = selection.getRangeAt(0);
  const { startContainer } = range;
  const start = startContainer instanceof Element ? startContainer : startContainer.parentElement;
  const messageId = start?.closest(".chat-md")?.closest<HTMLElement>("[data-mid]")?.dataset.mid;
  const view = start?.closest("[data-reading-column]")?.getBoundingClientRect();
  if (!messageId || !view) return undefined;
  const { right, top, bottom } = range.getBoundingClientRect();
  return bottom > view.top && top < view.bottom ? { quote, messageId, right, top } : undefined;
}
