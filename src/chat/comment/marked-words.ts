const NOTE_QUOTE_MAX = 2000;

/** Words of a reply that the person has marked, and where on the screen they are. */
export interface MarkedWords {
  readonly quote: string;
  readonly messageId: string;
  readonly right: number;
  readonly top: number;
}

/** What is marked now, if it begins in the text of a reply and some of it is in view. */
export function markedWords(): MarkedWords | undefined {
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
