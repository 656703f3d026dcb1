import { ReplyToBar } from "@/composer";
import { useAppStore, useDispatch } from "@/store";
import { useChatThread } from "../chat-thread";

/** Quotes the message being replied to. Renders nothing if that message is not loaded. */
export function QuotedMessage({ messageId }: { readonly messageId: string }) {
  const { botId, botName, threadId } = useChatThread();
  const dispatch = useDispatch();
  const quoted = useAppStore(({ bots }) =>
    bots.find(({ id }) => id === botId)?.messages.find(({ id }) => id === messageId),
  );
  if (!quoted) return null;
  return (
    <div className="mb-1.5 border-b border-current/15 pb-1.5">
      <ReplyToBar
        message={quoted}
        fallbackName={botName}
        onJump={() => dispatch({ type: "focusMessage", threadId, messageId })}
        compact
      />
    </div>
  );
}
