import { memo, useMemo, useState } from "react";
import type { MessageRef } from "@/lib/attachments/message-file";
import type { MentionPeer } from "@/lib/references/mentions";
import { MarkdownContext } from "./markdown-context";
import { createMarkdownReader } from "./render/markdown-reader";

export interface MessageMarkdownProps {
  readonly text: string;
  /** The text may still grow: its unfinished end is shown as it will read once it is whole. */
  readonly streaming?: boolean;
  /** Missing where a text belongs to no message; files and pictures that it names cannot be fetched then. */
  readonly message?: MessageRef;
  readonly mentionPeers?: readonly MentionPeer[];
  /** Whether "@everyone" means somebody here. */
  readonly everyone?: boolean;
}

/** Markdown as the app shows it everywhere, in the type size of its place. */
export const MessageMarkdown = memo(function MessageMarkdown(props: MessageMarkdownProps) {
  const { text, streaming = false, message, mentionPeers = NO_PEERS, everyone = false } = props;
  const [read] = useState(createMarkdownReader);
  const [peers, setPeers] = useState(mentionPeers);
  if (!samePeers(peers, mentionPeers)) setPeers(mentionPeers);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a message is told by its ids
  const surroundings = useMemo(
    () => ({ message, mentionPeers: peers, everyone }),
    [message?.threadId, message?.messageId, peers, everyone],
  );
  return (
    <MarkdownContext value={surroundings}>
      <div className="chat-md grid min-w-0 grid-cols-1 gap-3">{read(text, streaming)}</div>
    </MarkdownContext>
  );
}, isSameText);

const NO_PEERS: readonly MentionPeer[] = [];

function isSameText(before: MessageMarkdownProps, after: MessageMarkdownProps): boolean {
  return (
    before.text === after.text &&
    Boolean(before.streaming) === Boolean(after.streaming) &&
    Boolean(before.everyone) === Boolean(after.everyone) &&
    before.message?.threadId === after.message?.threadId &&
    before.message?.messageId === after.message?.messageId &&
    samePeers(before.mentionPeers, after.mentionPeers)
  );
}

function samePeers(before: readonly MentionPeer[] = NO_PEERS, after: readonly MentionPeer[] = NO_PEERS): boolean {
  if (before === after) return true;
  return (
    before.length === after.length &&
    before.every(({ name, hidden, color }, index) => {
      const peer = after[index];
      return peer?.name === name && peer.hidden === hidden && peer.color === color;
    })
  );
}
