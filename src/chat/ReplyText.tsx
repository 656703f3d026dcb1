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
export function ReplyText({ isGrowing, ...reply }: ReplyTextProps) {
  return isGrowing ? <GrowingText {...reply} /> : <Reply text={reply.message?.text ?? ""} {...reply} />;
}

type Saying = Omit<ReplyTextProps, "isGrowing">;

function GrowingText({ threadId, message }: Saying) {
  const { reply } = useStreamingText(threadId);
  return <Reply threadId={threadId} message={message} text={(message?.text ?? "") + reply} isGrowing />;
}

function Reply({
  threadId,
  message,
  text,
  isGrowing,
}: Saying & { readonly text: string; readonly isGrowing?: boolean }) {
  const ref = message && { threadId, messageId: message.id };
  return (
    <div className="flex flex-col gap-3 text-lg empty:hidden">
      {ref && !isGrowing && <MessageAttachments text={text} attachments={message.attachments} message={ref} />}
      {text && <MessageMarkdown text={text} streaming={isGrowing} message={ref} />}
    </div>
  );
}
