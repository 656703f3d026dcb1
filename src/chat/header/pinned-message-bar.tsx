import { Pin, X } from "lucide-react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { messageAuthorName, parsePeerMessage } from "@/lib/conversation/peer-message";
import { readableText } from "@/lib/conversation/readable-text";
import { translate } from "@/lib/language/translate";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import { useDispatch } from "@/store";
import { IconButton } from "@/ui";
import { returnFocusOnUnmount } from "../column/thread-focus";

export interface PinnedMessageBarProps {
  readonly threadId: string;
  readonly messageId: string | undefined;
  /** The author shown for a bot's message that has no sender name. */
  readonly botName: string;
  readonly transcript: readonly ChatMessage[];
  /** Whether the thread has older messages that are not loaded yet, such as the pinned one. */
  readonly hasMore: boolean | undefined;
  readonly onUnpin?: () => void;
}

/** A one-line preview of the thread's pinned message. A click scrolls to the message. */
export function PinnedMessageBar({
  threadId,
  messageId,
  botName,
  transcript,
  hasMore,
  onUnpin,
}: PinnedMessageBarProps) {
  const dispatch = useDispatch();
  const message = messageId ? transcript.find(({ id }) => id === messageId) : undefined;
  const isUnloaded = !message && hasMore;
  if (!messageId || (message?.kind !== "text" && !isUnloaded)) return null;
  const text = message?.kind === "text" ? previewOf(message) : translate("chat.pinnedJump");
  if (!text) return null;
  return (
    <div ref={returnFocusOnUnmount} className="flex h-9 flex-none items-center gap-2 border-b pr-2.5 pl-4 text-sm">
      <button
        type="button"
        title={translate("chat.pinnedJump")}
        className="flex min-w-0 flex-1 items-center gap-2 rounded-sm text-start"
        onClick={() => dispatch({ type: "focusMessage", threadId, messageId })}
      >
        <Pin className="size-3.5 text-ink-tertiary" />
        {message?.kind === "text" && (
          <span className="flex-none font-medium">{messageAuthorName(message, botName)}</span>
        )}
        <span dir="auto" className="min-w-0 truncate text-ink-secondary">
          {text}
        </span>
      </button>
      {onUnpin && !isRemoteClient() && (
        <IconButton
          icon={<X className="size-3.5" />}
          label={translate("chat.unpinMessage")}
          hint={translate("chat.unpin")}
          onClick={onUnpin}
        />
      )}
    </div>
  );
}

function previewOf(message: TextMessage): string {
  return readableText(parsePeerMessage(message)?.body ?? message.text)
    .replace(/\s+/g, " ")
    .trim();
}
