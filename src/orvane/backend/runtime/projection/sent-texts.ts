const KEPT = 6;

/** What the person last wrote in each thread from this page, the newest last. */
const sentTexts = new Map<string, readonly string[]>();

export function rememberSentText(threadId: string, text: string): void {
  const sent = text.trim();
  const others = (sentTexts.get(threadId) ?? []).filter((earlier) => earlier !== sent);
  sentTexts.set(threadId, [...others, sent].slice(-KEPT));
}

/** Whether a text is among the last that were sent from here, and so comes from this page. */
export function wasSentHere(threadId: string, text: string): boolean {
  return sentTexts.get(threadId)?.includes(text.trim()) ?? false;
}
