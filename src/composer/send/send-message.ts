import { trackEvent } from "@/lib/analytics/analytics";
import { composeRequestText } from "@/lib/attachments/request-text";
import { isAttaching, setAttachNotice } from "@/lib/drafts/attaching";
import type { OutboxItem } from "@/lib/drafts/draft";
import { readDraft, writeDraft } from "@/lib/drafts/drafts";
import {
  addToOutbox,
  moveDraftToOutbox,
  removeOutboxItem,
  restoreSentMessage,
  setOutboxItemAwaited,
} from "@/lib/drafts/outbox";
import { translate } from "@/lib/language/translate";
import { showNotice } from "@/lib/notices/notices";
import { haptic } from "@/lib/phone/haptic";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { linkThreadRefs } from "@/lib/references/thread-references";
import type { ThreadTitleEntry } from "@/lib/references/thread-titles";
import { isEarlierVersionShown } from "@/lib/threads/message-versions";
import type { AppAction } from "@/store";
import { type Conversation, imagesError } from "../conversation";

export interface SendContext {
  readonly conversation: Conversation;
  readonly engines: readonly EngineInstance[];
  /** The threads that a `#Title` reference in the text can resolve to. */
  readonly threads: readonly ThreadTitleEntry[];
  readonly dispatch: (action: AppAction) => void;
}

/**
 * Sends the draft and clears the input immediately. If sending fails, the message returns to the input, or is listed
 * above it if the user has typed something new.
 */
export function sendDraft({ conversation, engines, threads, dispatch }: SendContext): void {
  const { draftId, threadId, recipient, messages, isLocked, approvals, sending } = conversation;
  if (isLocked || approvals.length > 0 || isAttaching(draftId)) return;
  const draft = readDraft(draftId);
  const { text, attachments, channelMode } = draft;
  const refusal = attachments.some(({ kind }) => kind === "image") && imagesError(conversation, engines, draft);
  if (refusal) {
    dispatch({ type: "error", message: refusal });
    return;
  }
  const ownerId = recipient.kind === "bot" ? recipient.bot.id : recipient.group.id;
  const requestText = composeRequestText(linkThreadRefs(text, threads, ownerId), attachments);
  if (!requestText) return;

  haptic();
  // Drop the reply target if that message is no longer in the thread.
  if (!messages.some(({ id }) => id === draft.replyToId)) writeDraft(draftId, { replyToId: undefined });
  const sent = moveDraftToOutbox(draftId, threadId, requestText);
  setAttachNotice(draftId, null);
  postToBackend(conversation, sent.item, dispatch, () => restoreSentMessage(sent));
  const queued = sending === "waits";
  trackEvent(
    "message_sent",
    recipient.kind === "bot"
      ? { driver: recipient.bot.modelSelection.instanceId, queued }
      : { room: true, mode: channelMode, queued },
  );
}

/** Sends a voice message. If that fails, it is listed above the input. */
export function sendVoiceMessage(
  { conversation, dispatch }: Pick<SendContext, "conversation" | "dispatch">,
  message: { readonly text: string; readonly requestText: string },
): void {
  const { draftId, threadId } = conversation;
  const item = addToOutbox(draftId, { threadId, replyToId: readDraft(draftId).replyToId, ...message });
  writeDraft(draftId, { replyToId: undefined });
  postToBackend(conversation, item, dispatch, () => setOutboxItemAwaited(draftId, item.sendId, false));
  trackEvent("message_sent", { voice: true });
}

/** Retries a failed message under its original send id. */
export function resendOutboxItem(
  { conversation, engines, dispatch }: Omit<SendContext, "threads">,
  item: OutboxItem,
): void {
  const { draftId } = conversation;
  const { sendId, requestText, channelMode } = item;
  const refusal =
    requestText.includes("<attached-image ") && imagesError(conversation, engines, { text: requestText, channelMode });
  if (refusal) {
    dispatch({ type: "error", message: refusal });
    return;
  }
  setOutboxItemAwaited(draftId, sendId, true);
  postToBackend(conversation, item, dispatch, () => setOutboxItemAwaited(draftId, sendId, false));
}

function postToBackend(
  { recipient, draftId }: Conversation,
  { sendId, requestText: text, replyToId, threadId, channelMode }: OutboxItem,
  dispatch: SendContext["dispatch"],
  onError: () => void,
): void {
  const message = { threadId, text, sendId, replyToId, onError, onSent: () => removeOutboxItem(draftId, sendId) };
  if (recipient.kind === "group") {
    dispatch({ type: "sendGroup", groupId: recipient.group.id, mode: channelMode, ...message });
    return;
  }
  // The agent only knows the newest version of an edited message, but the user is reading an earlier one.
  if (isEarlierVersionShown(recipient.bot)) showNotice({ text: translate("chat.continuesNewest") });
  dispatch({ type: "send", botId: recipient.bot.id, ...message });
}
