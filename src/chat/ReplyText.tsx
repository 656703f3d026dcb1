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
  return <Prose text={text + reply} />;
}

function Prose({ text }: { readonly text: string }) {
  return text && <p className="wrap-break-word max-w-160 whitespace-pre-wrap text-lg">{text}</p>;
}
