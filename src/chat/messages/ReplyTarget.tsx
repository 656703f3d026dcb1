import { ReplyToBar } from "@/composer";
import type { TextMessage } from "@/lib/records/message";
import { useDispatch, useStore } from "@/store";
import { useChatThread } from "../chat-thread";

/** The message that another one answers, and the way to it. */
export function ReplyTarget({ message: { replyToId } }: { readonly message: TextMessage }) {
  const { botId, threadId, botName } = useChatThread();
  const { state } = useStore();
  const dispatch = useDispatch();
  if (!replyToId) return null;
  const target = state()
    .bots.find(({ id }) => id === botId)
    ?.messages.find(({ id }) => id === replyToId);
  if (!target) return null;
  const jump = () => dispatch({ type: "focusMessage", threadId, messageId: replyToId });
  return <ReplyToBar compact message={target} fallbackName={botName} onJump={jump} />;
}
