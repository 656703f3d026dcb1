const MAX_SENT_TEXTS = 6;

/** The texts most recently sent from this page, by thread id, newest last. */
const sentTexts = new Map<string, readonly string[]>();

export function rememberSentText(threadId: string, text: string): void {
  const sent = text.trim();
  const others = (sentTexts.get(threadId) ?? []).filter((earlier) => earlier !== sent);
  sentTexts.set(threadId, [...others, sent].slice(-MAX_SENT_TEXTS));
}

/** Whether the text was recently sent from this page, rather than from another device. */
export function wasSentHere(threadId: string, text: string): boolean {
  return sentTexts.get(threadId)?.includes(text.trim()) ?? false;
}
