import { clipLine } from "@shared/values/one-line";
import { offerLostText } from "@/lib/clipboard/copy-text";
import { isStopRequest } from "@/lib/conversation/stop-phrase";
import { botDraftId, hasContent } from "@/lib/drafts/draft";
import { readDraft } from "@/lib/drafts/drafts";
import { moveDeletedDraft } from "@/lib/drafts/move-draft";
import { returnToDraft } from "@/lib/drafts/outbox";
import { translate } from "@/lib/language/translate";
import { showNotice } from "@/lib/notices/notices";
import { type BotRecord, botIdOf } from "./bot-record";

/** The maximum length of an unsent text in a notice. */
const SHOWN_LENGTH = 200;

/**
 * Moves the unsent text of the open thread to the thread that replaces it, after the open thread was deleted on another
 * device or in another window. Call it before the thread's messages are cleared.
 */
export function rescueUnsentText(bot: BotRecord, deletedId: string): void {
  const [from, to] = [deletedId, bot.activeThreadId ?? ""].map((threadId) => botDraftId(botIdOf(bot), threadId));
  if (!from || !to) return;
  const unsent = undeliveredTexts(bot, deletedId);
  if (unsent.length === 0 && !hasContent(readDraft(from))) return;
  moveDeletedDraft(from, to);
  for (const text of unsent.toReversed()) returnToDraft(to, { threadId: bot.activeThreadId ?? "", text });
  announceRescue();
}

function undeliveredTexts(bot: BotRecord, threadId: string): readonly string[] {
  const rows = bot.messages.get(threadId) ?? [];
  // Only rows that the agent has received or written have a `turnId`, so the messages after the last one were not
  // delivered.
  return rows
    .slice(rows.findLastIndex(({ turnId }) => turnId !== undefined) + 1)
    .flatMap((row) => (row.kind === "text" && row.role === "user" && !isStopRequest(row.text) ? row.text : []));
}

/** Shows the unsent text of a bot that was removed elsewhere. */
export function showUnsentTextOfBot(bot: BotRecord): void {
  const threadId = bot.activeThreadId ?? "";
  showUnsentText(botDraftId(botIdOf(bot), threadId), bot.project.name, undeliveredTexts(bot, threadId));
}

/** Tells the user why the text from a deleted thread is now in the message box of another one. */
export function announceRescue(): void {
  showNotice({ title: translate("thread.deletedElsewhere"), text: translate("thread.unsentKept") });
}

/** Shows the unsent text of a bot or group chat that was removed elsewhere, because its message box is gone. */
export function showUnsentText(draftId: string, goneName: string, undelivered: readonly string[] = []): void {
  const text = [...undelivered, readDraft(draftId).text].join("\n").trim();
  if (!text) return;
  const title = `${goneName} is no longer available`;
  offerLostText({ title, text: `You had not sent: “${clipLine(text, SHOWN_LENGTH)}”` }, text);
}
