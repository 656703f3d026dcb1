import type { TextMessage } from "@/lib/records/message";
import { MessageAttachments, MessageMarkdown } from "@/markdown";
import { useStreamingText } from "@/store";

export interface ReplyTextProps {
  readonly threadId: string;
  /** Missing while a reply has only begun. */
  readonly message?: TextMessage;
  /** Words that are just being written follow at once. */
  readonly isGrowing: boolean;
}

/** What a bot says, below the pictures and files that it brings. */
export function ReplyText({ threadId, message, isGrowing }: ReplyTextProps) {
  // The same component before and after the end, so that pictures stay on screen.
  const { reply } = useStreamingText(isGrowing ? threadId : "");
  const text = (message?.text ?? "") + reply;
  const ref = message && { threadId, messageId: message.id };
  return (
    <div className="flex flex-col gap-3 text-lg empty:hidden">
      {ref && !isGrowing && <MessageAttachments text={text} attachments={message.attachments} message={ref} />}
      {text && <MessageMarkdown text={text} streaming={isGrowing} message={ref} />}
    </div>
  );
}
