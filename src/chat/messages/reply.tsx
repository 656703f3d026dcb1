import { type MouseEvent, useState } from "react";
import { stripConfettiMarker } from "@/lib/conversation/confetti";
import { parsePeerMessage } from "@/lib/conversation/peer-message";
import { translate } from "@/lib/language/translate";
import { openLink } from "@/lib/links/open-link";
import type { TextMessage } from "@/lib/records/message";
import { MessageAttachments, MessageMarkdown, useTypewriterReveal } from "@/markdown";
import { useStore } from "@/store";
import { classNames } from "@/ui/class-names";
import { useChatThread } from "../chat-thread";
import { RunFooter } from "../replay/run-footer";
import { ActionButtons } from "./action-buttons";
import { LongPressMessage } from "./long-press-message";
import { MessageActions } from "./message-actions";
import { MessageErrorBoundary } from "./message-error-boundary";
import { PeerAskBubble } from "./peer-ask-bubble";
import { QuotedMessage } from "./quoted-message";
import { RawMarkdownToggle, RawMarkdownView } from "./raw-markdown";

export interface ReplyProps {
  readonly message: TextMessage;
  readonly isStreaming?: boolean;
  /** Whether this is the bot's last text message. */
  readonly isLastAnswer?: boolean;
  /** Disables lazy loading of its images. */
  readonly isEager?: boolean;
}

/** A text message from the thread's bot, or from another bot (then labelled with its name). */
export function Reply({ message, isStreaming = false, isLastAnswer = false, isEager = false }: ReplyProps) {
  const { botName, isSimple, isPhone, group } = useChatThread();
  const [isRaw, setRaw] = useState(false);
  const peer = parsePeerMessage(message);
  const text = peer ? peer.body : stripConfettiMarker(message.text);
  const acted = { message, text, isEditable: false, isLastAnswer };
  const toggle = text.trim() !== "" && <RawMarkdownToggle active={isRaw} onToggle={() => setRaw(!isRaw)} />;
  const footer = isLastAnswer && !isStreaming && !group && <RunFooter replyId={message.id} />;
  const content = (
    <>
      {message.replyToId && <QuotedMessage messageId={message.replyToId} />}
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
      {peer && <PeerAskBubble peer={peer} />}
      {isPhone ? (
        <>
          <LongPressMessage acted={acted} raw={toggle} className={classNames(BUBBLE, "max-w-[92%]")}>
            {content}
          </LongPressMessage>
          {footer}
        </>
      ) : (
        <>
          <div
            className={isSimple ? classNames(BUBBLE, "max-w-[min(35rem,82%)]") : "flex w-full min-w-0 flex-col gap-3"}
          >
            {content}
          </div>
          {footer}
          {/* The toolbar overlaps the gap between rows, to save height. */}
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

/** In the phone layout and in simple mode, replies are bubbles like user messages. */
const BUBBLE = "flex min-w-0 flex-col gap-3 rounded-xl bg-card px-3.5 py-2.25 inset-ring inset-ring-hairline";
const ARRIVES =
  "origin-bottom-left transition-[opacity,scale,translate] duration-480 starting:translate-y-2 starting:scale-84 starting:opacity-0";

/** Makes screen readers announce a reply once it is complete, not word by word. */
const ANNOUNCE_ATOMICALLY = { "aria-live": "polite", "aria-atomic": true } as const;

const LOCAL_PORT = /^http:\/\/(?:localhost|127\.0\.0\.1|0\.0\.0\.0):/;

interface ReplyContentProps extends Required<Pick<ReplyProps, "message" | "isStreaming" | "isEager">> {
  readonly text: string;
}

function ReplyContent({ message, text, isStreaming, isEager }: ReplyContentProps) {
  const { botId, threadId, peers, group } = useChatThread();
  const store = useStore();
  const { shown, revealing } = useTypewriterReveal(message.id, text, isStreaming);
  const [wasStreaming] = useState(isStreaming);
  const ref = { threadId, messageId: message.id };
  function openServedPage(event: MouseEvent) {
    const link = event.target instanceof Element && event.target.closest("a");
    const { bots, groups } = store.state();
    const owner = group ? groups.find(({ id }) => id === group.id) : bots.find(({ id }) => id === botId);
    const messages = owner?.messages;
    if (!link || !messages || !LOCAL_PORT.test(link.href) || event.defaultPrevented || event.button > 1) return;
    event.preventDefault();
    import("../tools/preview/local-link").then(
      ({ openLocalLink }) => openLocalLink(link.href, messages, { botId, threadId }),
      () => openLink(link.href),
    );
  }
  return (
    <>
      {/* Attachments come from links, which may be incomplete until the text is fully revealed. */}
      {!revealing && <MessageAttachments text={text} attachments={message.attachments} message={ref} eager={isEager} />}
      {shown && (
        // biome-ignore lint/a11y/noStaticElementInteractions: it only handles the clicks on links inside
        // biome-ignore lint/a11y/useKeyWithClickEvents: Enter on a link sends a click too
        <div
          className="text-lg"
          onClick={openServedPage}
          onAuxClick={openServedPage} // only for the middle button; the others open a menu or go back
          {...(wasStreaming && { ...ANNOUNCE_ATOMICALLY, "aria-busy": revealing })}
        >
          <MessageMarkdown
            text={shown}
            streaming={revealing}
            message={ref}
            mentionPeers={peers}
            everyone={group !== undefined}
          />
        </div>
      )}
    </>
  );
}
