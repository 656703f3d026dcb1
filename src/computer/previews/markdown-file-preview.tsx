import { type MouseEvent, useCallback } from "react";
import { checkSvg } from "@/lib/images/check-svg";
import { resolvePageRef } from "@/lib/workspace/page-assets";
import { followLinkOfComputer } from "@/lib/workspace/preview-target";
import { readWorkspaceFile, type WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { workspaceImageDataUrl } from "@/lib/workspace/workspace-image";
import { MessageMarkdown } from "@/markdown";
import { useAppStore } from "@/store";
import { CodeFilePreview } from "./code-file-preview";
import { PreviewFootnote, ScrollArea } from "./preview-parts";

/** Longer files are not rendered as Markdown, because parsing them would freeze the page for many seconds. */
const MAX_RENDERED_LENGTH = 500_000;

interface MarkdownFilePreviewProps {
  readonly text: string;
  /** The file's place on a bot's computer. Without it, the images beside the file need `loadImage`. */
  readonly owner?: WorkspaceOwner;
  readonly path?: string;
  /**
   * Loads the images beside a file from elsewhere. Without it, they show as names. Pass the same function on each
   * render, because another one loads the images again.
   */
  readonly loadImage?: ((path: string) => Promise<string | undefined>) | undefined;
}

export function MarkdownFilePreview({ text, owner, path = "", loadImage }: MarkdownFilePreviewProps) {
  const { botId = "", threadId = "" } = owner ?? {};
  // A turn can change the pictures without changing the text, so they are loaded again after each turn.
  const isBusy = useAppStore(({ bots }) => bots.find(({ id }) => id === botId)?.busy);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another `loadBotImage` loads the pictures again
  const loadBotImage = useCallback(
    async (reference: string) => {
      const image = resolvePageRef(reference, path);
      if (!image) return undefined;
      const file = await readWorkspaceFile({ botId, threadId }, image, { mayWake: false });
      const url = workspaceImageDataUrl(image, file);
      if (url) await checkSvg(url);
      return url;
    },
    [botId, threadId, path, isBusy],
  );
  if (text.length > MAX_RENDERED_LENGTH) {
    return (
      <div className="flex size-full flex-col">
        <CodeFilePreview text={text} />
        <PreviewFootnote>This file is too large to format, so its source is shown.</PreviewFootnote>
      </div>
    );
  }
  const followLink = owner && ((event: MouseEvent) => followLinkOfComputer(event, owner));
  return (
    <ScrollArea label="Document" className="p-4" onClick={followLink} onAuxClick={followLink}>
      <MessageMarkdown isFile text={text} loadImage={owner ? loadBotImage : loadImage} />
    </ScrollArea>
  );
}
