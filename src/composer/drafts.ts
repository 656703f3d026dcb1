/** What is written to each bot's threads and not sent yet. */
const drafts = new Map<string, string>();

/** What is written to a bot that has no thread yet belongs to the first one that it gets. */
export function readDraft(botId: string, threadId: string): string {
  return drafts.get(`${botId}:${threadId}`) ?? drafts.get(`${botId}:`) ?? "";
}

export function writeDraft(botId: string, threadId: string, text: string): void {
  drafts.delete(`${botId}:`);
  drafts.set(`${botId}:${threadId}`, text);
}
