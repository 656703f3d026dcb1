import { ScrollArea } from "../preview-parts";
import { OfficeNotice } from "./office-notice";
import type { PreviewBlock } from "./read-document";

export function DocumentPreview({ blocks }: { readonly blocks: readonly PreviewBlock[] }) {
  if (blocks.length === 0) return <OfficeNotice text="This document is empty." />;
  return (
    <ScrollArea label="Document" className="bg-inset p-4">
      {/* Paper is light in every skin. */}
      <div data-skin="daylight" className="mx-auto max-w-136 rounded-xs bg-white text-ink shadow-sm">
        <article className="wrap-anywhere grid gap-2 px-[8%] py-[7%]">
          {blocks.map((block, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: blocks are identified by position
            <Block key={index} {...block} />
          ))}
        </article>
      </div>
    </ScrollArea>
  );
}

function Block({ kind, level, text }: PreviewBlock) {
  switch (kind) {
    case "heading":
      if (level <= 1)
        return (
          <h3 dir="auto" className="not-first:mt-3 font-semibold text-xl">
            {text}
          </h3>
        );
      return (
        <h4 dir="auto" className="not-first:mt-2 font-semibold text-lg">
          {text}
        </h4>
      );
    case "bullet":
      return (
        <p dir="auto" className="flex gap-2" style={{ paddingInlineStart: 8 + 12 * level }}>
          <span aria-hidden="true" className="select-none">
            •
          </span>
          {text}
        </p>
      );
    case "paragraph":
      return <p dir="auto">{text}</p>;
  }
}
