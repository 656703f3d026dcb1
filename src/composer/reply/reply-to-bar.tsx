import { Reply, X } from "lucide-react";
import { messageAuthorName, parsePeerMessage } from "@/lib/conversation/peer-message";
import { translate } from "@/lib/language/translate";
import type { ChatMessage } from "@/lib/records/message";
import { IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ReplyQuote } from "./reply-quote";

export interface ReplyToBarProps {
  readonly message: ChatMessage;
  /** The author's name to show if the message has none. */
  readonly fallbackName?: string;
  /** Scrolls to the quoted message. */
  readonly onJump?: () => void;
  readonly onClear?: () => void;
  /** The smaller variant, used inside a message bubble. */
  readonly compact?: boolean;
}

/** A one-line quote of the message being replied to. */
export function ReplyToBar({ message, fallbackName, onJump, onClear, compact = false }: ReplyToBarProps) {
  const text = parsePeerMessage(message)?.body ?? (("text" in message && message.text) || "");
  // A message bubble has its own text colour, so dim it with opacity there.
  const mutedClass = compact ? "opacity-75" : "text-ink-secondary";
  const quoteClasses = "flex min-w-0 flex-1 items-center gap-2.5 rounded-sm text-start";
  const quote = (
    <>
      <Reply className={classNames("flex-none", mutedClass, compact && "size-3.5")} />
      <span className="min-w-0 flex-1 text-sm">
        <span className={classNames("block truncate", mutedClass)}>
          {translate("chat.reply.replyingTo", { name: messageAuthorName(message, fallbackName) })}
        </span>
        <span dir="auto" className="block truncate">
          <ReplyQuote text={text} />
        </span>
      </span>
    </>
  );
  return (
    <div className={classNames("flex items-center gap-2", !compact && "py-1 ps-2 pe-0.5 pb-2")}>
      {onJump ? (
        <button type="button" title={translate("chat.reply.jump")} onClick={onJump} className={quoteClasses}>
          {quote}
        </button>
      ) : (
        <div className={quoteClasses}>{quote}</div>
      )}
      {onClear && <IconButton icon={<X />} label={translate("chat.reply.cancel")} onClick={onClear} />}
    </div>
  );
}
