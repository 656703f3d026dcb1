import { trackEvent } from "@/lib/analytics/analytics";
import { composeRequestText } from "@/lib/attachments/request-text";
import { isAttaching } from "@/lib/drafts/attaching";
import type { OutboxItem } from "@/lib/drafts/draft";
import { readDraft, writeDraft } from "@/lib/drafts/drafts";
import { awaitOutboxItem, removeOutboxItem, restoreSentMessage, sendOffDraft } from "@/lib/drafts/outbox";
import { translate } from "@/lib/language/translate";
import { haptic } from "@/lib/phone/haptic";
import type { EngineInstance } from "@/lib/records/instance";
import { linkThreadRefs } from "@/lib/references/thread-references";
import type { ThreadTitleEntry } from "@/lib/references/thread-titles";
import type { AppAction } from "@/store";
import { type Conversation, takesImages } from "../conversation";

export interface Sender {
  readonly conversation: Conversation;
  readonly engines: readonly EngineInstance[];
  /** The threads that the text can refer to. */
  readonly threads: readonly ThreadTitleEntry[];
  readonly dispatch: (action: AppAction) => void;
}

/**
 * Sends what stands in the box, and empties it at once. A message that is refused comes back into it, or above it when
 * the person has written on.
 */
export function sendDraft({ conversation, engines, threads, dispatch }: Sender): void {
  const { draftId, threadId, reader, messages, isLocked, approvals, sending } = conversation;
  if (isLocked || approvals.length > 0 || isAttaching(draftId)) return;
  const draft = readDraft(draftId);
  const { text, attachments, channelMode } = draft;
  if (attachments.some(({ kind }) => kind === "image") && !takesImages(conversation, engines, draft)) {
    dispatch({ type: "error", message: translate("composer.error.noImages") });
    return;
  }
  const ownerId = reader.kind === "bot" ? reader.bot.id : reader.group.id;
  const requestText = composeRequestText(linkThreadRefs(text, threads, ownerId), attachments);
  if (!requestText) return;

  haptic();
  // What is answered must be in sight.
  if (!messages.some(({ id }) => id === draft.replyToId)) writeDraft(draftId, { replyToId: undefined });
  const sent = sendOffDraft(draftId, threadId, requestText);
  post(conversation, sent.item, dispatch, () => restoreSentMessage(sent));
  const queued = sending === "waits";
  trackEvent(
    "message_sent",
    reader.kind === "bot"
      ? { driver: reader.bot.modelSelection.instanceId, queued }
      : { room: true, mode: channelMode, queued },
  );
}

/** Sends a message again that was not sent, under the same id. */
export function resendMessage({ conversation, engines, dispatch }: Omit<Sender, "threads">, item: OutboxItem): void {
  const { draftId } = conversation;
  const { sendId, requestText, channelMode } = item;
  if (
    requestText.includes("<attached-image ") &&
    !takesImages(conversation, engines, { text: requestText, channelMode })
  ) {
    dispatch({ type: "error", message: translate("composer.error.noImages") });
    return;
  }
  awaitOutboxItem(draftId, sendId, true);
  post(conversation, item, dispatch, () => awaitOutboxItem(draftId, sendId, false));
}

function post(
  { reader, draftId }: Conversation,
  { sendId, requestText: text, replyToId, threadId, channelMode }: OutboxItem,
  dispatch: Sender["dispatch"],
  onError: () => void,
): void {
  const message = { threadId, text, sendId, replyToId, onError, onSent: () => removeOutboxItem(draftId, sendId) };
  if (reader.kind === "bot") dispatch({ type: "send", botId: reader.bot.id, ...message });
  else dispatch({ type: "sendGroup", groupId: reader.group.id, mode: channelMode, ...message });
}
