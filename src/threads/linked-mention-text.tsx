import { Fragment, use, useMemo } from "react";
import type { MentionPeer } from "@/lib/references/mentions";
import { splitThreadRefs } from "@/lib/references/thread-references";
import { MentionText } from "./mention-text";
import { ThreadDirectoryContext } from "./thread-directory-provider";
import { ThreadLinkButton } from "./thread-link-button";

export interface LinkedMentionTextProps {
  readonly text: string;
  readonly peers?: readonly MentionPeer[];
  readonly everyone?: boolean;
}

/** Plain text with clickable thread references and, if `peers` is given, highlighted mentions. */
export function LinkedMentionText({ text, peers = NO_PEERS, everyone }: LinkedMentionTextProps) {
  const { threads, currentBotId } = use(ThreadDirectoryContext);
  const pieces = useMemo(() => splitThreadRefs(text, threads, currentBotId), [text, threads, currentBotId]);
  let start = 0;
  return pieces.map((piece) => {
    const key = start;
    start += piece.text.length;
    return (
      <Fragment key={key}>
        {piece.ref ? (
          <ThreadLinkButton thread={piece.ref}>{piece.text}</ThreadLinkButton>
        ) : (
          <MentionText text={piece.text} peers={peers} everyone={everyone} />
        )}
      </Fragment>
    );
  });
}

const NO_PEERS: readonly MentionPeer[] = [];
