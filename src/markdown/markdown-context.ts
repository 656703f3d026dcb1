import { createContext } from "react";
import type { MessageRef } from "@/lib/attachments/message-file";
import type { MentionPeer } from "@/lib/references/mentions";

/** What the parts of a drawn text know of their message. They read it themselves, so that the drawn tree can be shared. */
export interface MarkdownSurroundings {
  readonly message?: MessageRef;
  readonly mentionPeers: readonly MentionPeer[];
  readonly everyone: boolean;
}

export const MarkdownContext = createContext<MarkdownSurroundings>({ mentionPeers: [], everyone: false });
