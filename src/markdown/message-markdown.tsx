import { useMemo, useState } from "react";
import type { MessageRef } from "@/lib/attachments/message-file";
import { memo } from "@/lib/language/use-language";
import type { MentionPeer } from "@/lib/references/mentions";
import { type ImageLoader, MarkdownContext } from "./markdown-context";
import { createMarkdownRenderer } from "./render/markdown-renderer";

export interface MessageMarkdownProps {
  readonly text: string;
  /** Whether the text may still grow. Unfinished markup at its end is then closed or held back. */
  readonly streaming?: boolean;
  /** The message that the text belongs to. Without it, local files and images cannot be fetched. */
  readonly message?: MessageRef;
  readonly mentionPeers?: readonly MentionPeer[];
  /** Whether "@everyone" counts as a mention. */
  readonly everyone?: boolean;
  /**
   * Whether the text is a file and not a message. Its local links render as plain names, without an "unavailable"
   * hint, and so do its local images without `loadImage`.
   */
  readonly isFile?: boolean;
  /** Must be a stable reference, because the images load again whenever it changes. */
  readonly loadImage?: ImageLoader | undefined;
}

/** The app's Markdown renderer. It inherits its font size. */
export const MessageMarkdown = memo(function MessageMarkdown(props: MessageMarkdownProps) {
  const {
    text,
    streaming = false,
    message,
    mentionPeers = NO_PEERS,
    everyone = false,
    isFile = false,
    loadImage,
  } = props;
  const [render] = useState(createMarkdownRenderer);
  const [peers, setPeers] = useState(mentionPeers);
  if (!samePeers(peers, mentionPeers)) setPeers(mentionPeers);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `message` is compared by its ids, not by identity
  const context = useMemo(
    () => ({ message, mentionPeers: peers, everyone, isFile, loadImage }),
    [message?.threadId, message?.messageId, peers, everyone, isFile, loadImage],
  );
  return (
    <MarkdownContext value={context}>
      <div className="chat-md grid min-w-0 grid-cols-1 gap-3">{render(text, streaming)}</div>
    </MarkdownContext>
  );
}, hasSameContent);

const NO_PEERS: readonly MentionPeer[] = [];

function hasSameContent(before: MessageMarkdownProps, after: MessageMarkdownProps): boolean {
  return (
    before.text === after.text &&
    Boolean(before.streaming) === Boolean(after.streaming) &&
    Boolean(before.everyone) === Boolean(after.everyone) &&
    before.isFile === after.isFile &&
    before.loadImage === after.loadImage &&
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
