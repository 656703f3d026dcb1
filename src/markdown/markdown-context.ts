import { createContext } from "react";
import type { MessageRef } from "@/lib/attachments/message-file";
import type { MentionPeer } from "@/lib/references/mentions";

/**
 * Loads an image by the path that a Markdown file contains. Resolves to a data URL, or undefined if it cannot be shown.
 */
export type ImageLoader = (path: string) => Promise<string | undefined>;

/**
 * Per-message data for Markdown components. It is passed by context, so that cached element trees can be shared between
 * messages. A cached tree does not re-render when the app's language changes, so its components call `useLanguage` if
 * they show texts of the interface.
 */
export interface MarkdownContextValue {
  readonly message?: MessageRef;
  readonly mentionPeers: readonly MentionPeer[];
  readonly everyone: boolean;
  readonly isFile?: boolean;
  readonly loadImage?: ImageLoader | undefined;
}

export const MarkdownContext = createContext<MarkdownContextValue>({ mentionPeers: [], everyone: false });
