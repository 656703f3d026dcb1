import { ReplyToBar } from "@/composer";
import { useAppStore, useDispatch } from "@/store";
import { useChatThread } from "../chat-thread";

/** What a message answers, at its top. Nothing while that has not been loaded. */
export function AnsweredMessage({ messageId }: { readonly messageId: string }) {
  const { botId, botName, threadId } = useChatThread();
  const dispatch = useDispatch();
  const answered = useAppStore(({ bots }) =>
    bots.find(({ id }) => id === botId)?.messages.find(({ id }) => id === messageId),
  );
  if (!answered) return null;
  return (
    <div className="mb-1.5 border-b border-current/15 pb-1.5">
      <ReplyToBar
        message={answered}
        fallbackName={botName}
        onJump={() => dispatch({ type: "focusMessage", threadId, messageId })}
        compact
      />
    </div>
  );
}
