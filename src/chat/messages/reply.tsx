import { useState } from "react";
import { stripConfettiMarker } from "@/lib/conversation/confetti";
import { parsePeerMessage } from "@/lib/conversation/peer-message";
import { translate } from "@/lib/language/translate";
import type { TextMessage } from "@/lib/records/message";
import { MessageAttachments, MessageMarkdown, useTypewriterReveal } from "@/markdown";
import { classNames } from "@/ui/class-names";
import { useChatThread } from "../chat-thread";
import { ActionButtons } from "./action-buttons";
import { AnsweredMessage } from "./answered-message";
import { HeldMessage } from "./held-message";
import { MessageActions } from "./message-actions";
import { MessageErrorBoundary } from "./message-error-boundary";
import { PeerLabel } from "./peer-label";
import { RawMarkdownToggle, RawMarkdownView } from "./raw-markdown";

export interface ReplyProps {
  readonly message: TextMessage;
  /** More words are coming. */
  readonly isStreaming?: boolean;
  /** It is the last thing that the bot said. */
  readonly isLastAnswer?: boolean;
  /** Its pictures load at once. */
  readonly isEager?: boolean;
}

/** What a bot says: the thread's own, or another one under its name. */
export function Reply({ message, isStreaming = false, isLastAnswer = false, isEager = false }: ReplyProps) {
  const { botName, isPhone } = useChatThread();
  const [isRaw, setRaw] = useState(false);
  const peer = parsePeerMessage(message);
  const text = peer ? peer.body : stripConfettiMarker(message.text);
  const acted = { message, text, isEditable: false, isLastAnswer };
  const toggle = text.trim() !== "" && <RawMarkdownToggle active={isRaw} onToggle={() => setRaw(!isRaw)} />;
  const content = (
    <>
      {message.replyToId && <AnsweredMessage messageId={message.replyToId} />}
      <MessageErrorBoundary key={String(isRaw)} fallbackText={text || translate("chat.generatedImage")}>
        {isRaw ? (
          <RawMarkdownView text={text} />
        ) : (
          <ReplyContent message={message} text={text} isStreaming={isStreaming} isEager={isEager} />
        )}
      </MessageErrorBoundary>
    </>
  );
  return (
    <article
      aria-label={peer ? peer.name : botName}
      className={classNames("flex flex-col items-start gap-1", isStreaming && ARRIVES)}
    >
      {peer && <PeerLabel peer={peer} />}
      {isPhone ? (
        <HeldMessage acted={acted} raw={toggle} className={BOX}>
          {content}
        </HeldMessage>
      ) : (
        <>
          <div className="flex w-full min-w-0 flex-col gap-3">{content}</div>
          {/* It stands in the space between the rows, as far as there is any. */}
          <div className="-mt-1 -mb-3.5 -ml-1.5 flex h-6 items-center">
            <MessageActions side="bot" forceOpen={isRaw}>
              {() => <ActionButtons acted={acted} raw={toggle} />}
            </MessageActions>
          </div>
        </>
      )}
    </article>
  );
}

/** On the phone, replies are bubbles like the person's own messages. */
const BOX = "flex max-w-[92%] min-w-0 flex-col gap-3 rounded-xl bg-card px-3.5 py-2.25 inset-ring inset-ring-hairline";
const ARRIVES =
  "origin-bottom-left transition-[opacity,scale,translate] duration-480 starting:translate-y-2 starting:scale-84 starting:opacity-0";

/** A screen reader tells a reply once it is written, and not word by word. */
const TOLD_WHOLE = { "aria-live": "polite", "aria-atomic": true } as const;

interface ReplyContentProps extends Required<Pick<ReplyProps, "message" | "isStreaming" | "isEager">> {
  readonly text: string;
}

function ReplyContent({ message, text, isStreaming, isEager }: ReplyContentProps) {
  const { threadId, peers } = useChatThread();
  const { shown, revealing } = useTypewriterReveal(message.id, text, isStreaming);
  const [isNews] = useState(isStreaming);
  const ref = { threadId, messageId: message.id };
  return (
    <>
      {/* While it is written, a link may still become another one. */}
      {!revealing && <MessageAttachments text={text} attachments={message.attachments} message={ref} eager={isEager} />}
      {shown && (
        <div className="text-lg" {...(isNews && { ...TOLD_WHOLE, "aria-busy": revealing })}>
          <MessageMarkdown text={shown} streaming={revealing} message={ref} mentionPeers={peers} />
        </div>
      )}
    </>
  );
}
