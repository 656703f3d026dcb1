import { MessageMarkdown } from "@/markdown";
import { CodeFilePreview } from "./code-file-preview";
import { PreviewFootnote, ScrollArea } from "./preview-parts";

/** Longer files are not rendered as Markdown, because parsing them would freeze the page for many seconds. */
const MAX_RENDERED_LENGTH = 500_000;

export function MarkdownFilePreview({ text }: { readonly text: string }) {
  if (text.length > MAX_RENDERED_LENGTH) {
    return (
      <div className="flex size-full flex-col">
        <CodeFilePreview text={text} />
        <PreviewFootnote>This file is too large to format, so its source is shown.</PreviewFootnote>
      </div>
    );
  }
  return (
    <ScrollArea label="Document" className="p-4">
      <MessageMarkdown isFile text={text} />
    </ScrollArea>
  );
}
