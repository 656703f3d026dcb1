import { Reply, X } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { ChatMessage } from "@/lib/records/message";
import { IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { replyAuthorName, replyPreviewText } from "./reply-preview";

export interface ReplyToBarProps {
  readonly message: ChatMessage;
  /** Who wrote the message, where it does not say. */
  readonly fallbackName?: string;
  /** Leads to the message. */
  readonly onJump?: () => void;
  readonly onClear?: () => void;
  /** For the inside of a message. */
  readonly compact?: boolean;
}

/** The message that is answered, in short. */
export function ReplyToBar({ message, fallbackName, onJump, onClear, compact = false }: ReplyToBarProps) {
  // A message has an ink of its own.
  const quiet = compact ? "opacity-75" : "text-ink-secondary";
  const look = "flex min-w-0 flex-1 items-center gap-2.5 rounded-sm text-start";
  const quote = (
    <>
      <Reply className={classNames("flex-none", quiet, compact && "size-3.5")} />
      <span className="min-w-0 flex-1 text-sm">
        <span className={classNames("block truncate", quiet)}>
          {translate("chat.reply.replyingTo", { name: replyAuthorName(message, fallbackName) })}
        </span>
        <span dir="auto" className="block truncate">
          {replyPreviewText(("text" in message && message.text) || "")}
        </span>
      </span>
    </>
  );
  return (
    <div className={classNames("flex items-center gap-2", !compact && "py-1 ps-2 pe-0.5 pb-2")}>
      {onJump ? (
        <button type="button" title={translate("chat.reply.jump")} onClick={onJump} className={look}>
          {quote}
        </button>
      ) : (
        <div className={look}>{quote}</div>
      )}
      {onClear && <IconButton icon={<X />} label={translate("chat.reply.cancel")} onClick={onClear} />}
    </div>
  );
}
