import { ReplyToBar } from "@/composer";
import { translate } from "@/lib/language/translate";
import { useAppStore, useDispatch } from "@/store";
import { useChatThread } from "../chat-thread";

/** Quotes the message being replied to. Renders nothing if that message is not loaded. */
export function QuotedMessage({ messageId }: { readonly messageId: string }) {
  const { botId, botName, threadId, group } = useChatThread();
  const dispatch = useDispatch();
  const quoted = useAppStore(({ bots, groups }) => {
    const owner = group ? groups.find(({ id }) => id === group.id) : bots.find(({ id }) => id === botId);
    return owner?.messages?.find(({ id }) => id === messageId);
  });
  if (!quoted) return null;
  return (
    <div className="mb-1.5 border-b border-current/15 pb-1.5 last:mb-0 last:border-0 last:pb-0">
      <ReplyToBar
        message={quoted}
        fallbackName={group ? translate("room.fallbackBot") : botName}
        onJump={() => dispatch({ type: "focusMessage", threadId: group?.threadId ?? threadId, messageId })}
        compact
      />
    </div>
  );
}
