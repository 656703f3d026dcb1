import { MessageMarkdown } from "@/markdown";
import { useStreamingText } from "@/store";

export interface ReplyTextProps {
  readonly threadId: string;
  readonly text: string;
  /** Words that are just being written follow at once. */
  readonly isGrowing: boolean;
}

/** What a bot says. */
export function ReplyText({ threadId, text, isGrowing }: ReplyTextProps) {
  return isGrowing ? <GrowingText threadId={threadId} text={text} /> : <Prose text={text} />;
}

function GrowingText({ threadId, text }: Omit<ReplyTextProps, "isGrowing">) {
  const { reply } = useStreamingText(threadId);
  return <Prose text={text + reply} isGrowing />;
}

function Prose({ text, isGrowing }: { readonly text: string; readonly isGrowing?: boolean }) {
  return (
    text && (
      <div className="text-lg">
        <MessageMarkdown text={text} streaming={isGrowing} />
      </div>
    )
  );
}
