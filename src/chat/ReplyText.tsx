import type { TextMessage } from "@/lib/records/message";
import { MessageMarkdown } from "@/markdown";
import { useStreamingText } from "@/store";

export interface ReplyTextProps {
  readonly threadId: string;
  /** Missing for words that have become no message yet. */
  readonly message?: TextMessage;
  readonly isGrowing: boolean;
}

/** What a bot says. While it writes, its newest words follow at once. */
export function ReplyText({ isGrowing, ...reply }: ReplyTextProps) {
  return isGrowing ? <GrowingText {...reply} /> : <Prose {...reply} />;
}

function GrowingText(reply: Omit<ReplyTextProps, "isGrowing">) {
  const { reply: newestWords } = useStreamingText(reply.threadId);
  return <Prose {...reply} newestWords={newestWords} />;
}

interface ProseProps extends Omit<ReplyTextProps, "isGrowing"> {
  readonly newestWords?: string;
}

function Prose({ threadId, message, newestWords }: ProseProps) {
  const text = (message?.text ?? "") + (newestWords ?? "");
  const reference = message && { threadId, messageId: message.id };
  return (
    text && (
      <div className="text-lg">
        <MessageMarkdown text={text} streaming={newestWords !== undefined} message={reference} />
      </div>
    )
  );
}
