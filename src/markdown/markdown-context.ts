import { createContext } from "react";
import type { MentionPeer } from "@/lib/references/mentions";

/** The message that a text belongs to: the files and pictures that it names are fetched by it. */
export interface MessageRef {
  readonly threadId: string;
  readonly messageId: string;
}

/** What the parts of a drawn text know of their message. They read it themselves, so that the drawn tree can be shared. */
export interface MarkdownSurroundings {
  readonly message?: MessageRef;
  readonly mentionPeers: readonly MentionPeer[];
  readonly everyone: boolean;
}

export const MarkdownContext = createContext<MarkdownSurroundings>({ mentionPeers: [], everyone: false });
