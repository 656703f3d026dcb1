import { use } from "react";
import { findThreadReferences } from "@/lib/references/thread-titles";
import { MentionText, ThreadDirectoryContext, ThreadLinkButton } from "@/threads";
import { MarkdownContext } from "../markdown-context";

/** A text node that may contain @mentions or #thread references. */
export function ReferenceText({ text }: { readonly text: string }) {
  return text.includes("#") ? <ThreadReferences text={text} /> : <Mentions text={text} />;
}

/** Separate from `Mentions`, so that renaming a thread re-renders only texts that contain "#". */
function ThreadReferences({ text }: { readonly text: string }) {
  const { threads, currentBotId } = use(ThreadDirectoryContext);
  let start = 0;
  return findThreadReferences(text, threads, currentBotId).map((piece) => {
    const key = start;
    start += piece.text.length;
    if (!piece.ref) return <Mentions key={key} text={piece.text} />;
    return (
      <ThreadLinkButton key={key} thread={piece.ref}>
        {piece.text}
      </ThreadLinkButton>
    );
  });
}

function Mentions({ text }: { readonly text: string }) {
  const { mentionPeers, everyone } = use(MarkdownContext);
  return <MentionText text={text} peers={mentionPeers} everyone={everyone} />;
}
