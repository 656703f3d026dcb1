import { parseWebhookTask } from "@shared/triggers/webhook-prompt";
import { parseCallTranscript } from "@shared/voice/call-transcript";
import { Check } from "lucide-react";
import { useState } from "react";
import { toDisplayUndoRequest } from "@/lib/approvals/undo-self-setup";
import { extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { withoutPromptMarks } from "@/lib/attachments/paste";
import { splitAtQuotes } from "@/lib/attachments/request-text";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import type { TextMessage } from "@/lib/records/message";
import { userTextSiblings } from "@/lib/threads/message-versions";
import { formatFullTimestamp } from "@/lib/time/clock-time";
import { AttachmentsBlock } from "@/media";
import { parseRoomPrompt, RoomPromptCard } from "@/rooms";
import { useStore } from "@/store";
import { LinkedMentionText } from "@/threads";
import { classNames } from "@/ui/class-names";
import { CallTranscriptMessage } from "@/voice";
import { useChatThread, useIsIdle } from "../chat-thread";
import { ActionButtons } from "./action-buttons";
import { LongPressMessage } from "./long-press-message";
import { MessageActions } from "./message-actions";
import { MessageVersions } from "./message-versions";
import { QuotedMessage } from "./quoted-message";
import { useExpandedState } from "./use-expanded-state";
import { WebhookTaskCard } from "./webhook-task-card";

export interface UserMessageProps {
  readonly message: TextMessage;
  /** Disables lazy loading of its images. */
  readonly isEager?: boolean;
}

const JUST_SENT_MS = 1000;

/** A message from the user, with its attachments, actions and versions. */
export function UserMessage({ message, isEager }: UserMessageProps) {
  const { botId, botName, threadId, isPhone } = useChatThread();
  const { state } = useStore();
  const [isJustSent] = useState(() => Date.now() - message.at < JUST_SENT_MS);
  const webhookTask = parseWebhookTask(message.text);
  const call = parseCallTranscript(message.text);
  const roomPrompt = parseRoomPrompt(message.text);
  const { display, images, files } = extractAttachmentTags(message.text);
  const isPlain = !webhookTask && !call && !roomPrompt && images.length + files.length === 0;
  const text =
    webhookTask?.task ??
    (roomPrompt && roomPrompt.kind !== "digest" ? roomPrompt.text : undefined) ??
    withoutPromptMarks(isPlain ? message.text : display);
  const acted = { message, text, isEditable: isPlain, isLastAnswer: false };
  // No subscription needed: a new version arrives as a new message, which re-renders this.
  const versions = userTextSiblings({ messages: state().bots.find(({ id }) => id === botId)?.messages }, message);

  let card = webhookTask && <WebhookTaskCard task={webhookTask} />;
  card ??= call && (
    <CallTranscriptMessage call={call} botId={isRemoteClient() ? undefined : botId} text={message.text} />
  );
  card ??= roomPrompt && <RoomPromptCard view={roomPrompt} seatId={threadId} seatName={botName} />;
  const hasBubble = text || message.replyToId || message.steered || message.via === "api";
  const bubble =
    card ??
    (hasBubble && (
      // `empty:hidden` is for a message that has only attachments and replies to a message that is not loaded: its
      // quote renders nothing.
      <div
        title={formatFullTimestamp(message.at)}
        className="bubble-user wrap-break-word min-w-0 rounded-xl bg-bubble-user px-3.5 py-2.25 text-bubble-user-ink text-lg/5.75 empty:hidden"
      >
        {message.replyToId && <QuotedMessage messageId={message.replyToId} />}
        {text && <CollapsingText messageId={message.id} text={toDisplayUndoRequest(text)} />}
        {message.steered && <SteerMark isSeen={message.steerAck === true} />}
        {message.via === "api" && <p className="mt-1 text-sm opacity-75">Sent through the API, not typed here</p>}
      </div>
    ));
  const attachments = (
    <AttachmentsBlock
      images={images}
      files={files}
      message={{ threadId, messageId: message.id }}
      eager={isEager}
      atEnd
    />
  );
  return (
    <article
      aria-label={roomPrompt ? `#${roomPrompt.room}` : translate("chat.you")}
      className={classNames(
        "flex flex-col items-end gap-1",
        isJustSent && "transition-[opacity,translate] duration-fold starting:translate-y-2 starting:opacity-0",
      )}
    >
      {isPhone ? (
        <LongPressMessage acted={acted} className="flex max-w-[92%] flex-col items-end gap-1 *:max-w-full">
          {attachments}
          {bubble}
        </LongPressMessage>
      ) : (
        <>
          {attachments}
          <div className="flex w-full items-center justify-end gap-1">
            <MessageActions side="user">{() => <ActionButtons acted={acted} />}</MessageActions>
            <div className="min-w-0 max-w-[min(35rem,82%)]">{bubble}</div>
          </div>
        </>
      )}
      {versions.length > 1 && <MessageVersions versions={versions} messageId={message.id} />}
    </article>
  );
}

const USER_COLLAPSE_CHARS = 600;
const USER_COLLAPSE_LINES = 8;
/** The number of characters rendered while collapsed; always more than fits. */
const COLLAPSED_TEXT = 3000;

function isLong(text: string): boolean {
  return text.length > USER_COLLAPSE_CHARS || text.split("\n", USER_COLLAPSE_LINES + 1).length > USER_COLLAPSE_LINES;
}

/**
 * A message's text, collapsed if it is long. Quotes are shortened, so that what the user has written about them stays
 * visible. The text is cut off only if the user's own words are long.
 */
function CollapsingText({ messageId, text }: { readonly messageId: string; readonly text: string }) {
  const { isOpen: isExpanded = false, setOpen } = useExpandedState(messageId);
  // Every third part, from the first on, is in the user's own words. The part before each is the rest of a quote.
  const parts = splitAtQuotes(text);
  const isCutOff = parts.some((part, index) => index % 3 === 0 && isLong(part.trim()));
  const hasLongQuote = parts.some((part, index) => index % 3 === 2 && part !== "");
  const canCollapse = isCutOff || (hasLongQuote && isLong(text));
  const isCollapsed = canCollapse && !isExpanded;
  return (
    <>
      <div
        className={classNames(
          "whitespace-pre-wrap",
          isCollapsed && isCutOff && "max-h-46 overflow-hidden [mask-image:linear-gradient(black_60%,transparent)]",
        )}
      >
        {isCollapsed ? (
          parts.map((part, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a sent text never changes
            <TextStart key={index} text={part} length={index % 3 === 2 ? 0 : COLLAPSED_TEXT} />
          ))
        ) : (
          <TextStart text={text} length={text.length} />
        )}
      </div>
      {canCollapse && (
        <button
          type="button"
          aria-expanded={isExpanded}
          className="mt-1 select-none rounded-xs font-medium text-sm underline decoration-current/40 underline-offset-3"
          onClick={() => setOpen(!isExpanded)}
        >
          {translate(isExpanded ? "chat.showLess" : "chat.showFull")}
        </button>
      )}
    </>
  );
}

/** Shows the first `length` characters of a text. The rest is hidden, but included when the user copies the message. */
function TextStart({ text, length }: { readonly text: string; readonly length: number }) {
  const { peers, group } = useChatThread();
  return (
    <>
      <LinkedMentionText text={text.slice(0, length)} peers={peers} everyone={group !== undefined} />
      {text.length > length && (
        <>
          <span className="select-none">…</span>
          {/* Hidden, so that it needs no layout until `copy-rich-text.ts` copies it. */}
          <span hidden>{text.slice(length)}</span>
        </>
      )}
    </>
  );
}

/** Marks a message sent mid-turn, and shows whether the bot has read it. */
function SteerMark({ isSeen }: { readonly isSeen: boolean }) {
  const isIdle = useIsIdle();
  return (
    <p title={translate("chat.sentMidTurnHint")} className="mt-1 flex items-center gap-1 text-sm opacity-75">
      {translate("chat.sentMidTurn")}
      {isSeen && ` · ${translate("chat.steerAck")}`}
      {isSeen && <Check className="size-3" />}
      {!isSeen && !isIdle && ` · ${translate("chat.steerWaiting")}`}
    </p>
  );
}
