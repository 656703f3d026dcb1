import { decodeText } from "@shared/values/decode-text";
import { type ReactNode, useCallback } from "react";
import { useLoaded } from "@/lib/loading/use-loading";
import { Skeleton } from "@/ui";
import type { OfficePreviewKind } from "../file-kinds";
import { PreviewFootnote } from "../preview-parts";
import { DeckPreview } from "./deck-preview";
import { DocumentPreview } from "./document-preview";
import { OfficeNotice } from "./office-notice";
import type { Excerpt } from "./office-package";
import { readDocxPreview } from "./read-document";
import { readTextSheet, readXlsxPreview } from "./read-sheets";
import { readPptxPreview } from "./read-slides";
import { SheetPreview } from "./sheet-preview";

export interface OfficePreviewProps {
  readonly kind: OfficePreviewKind;
  readonly bytes?: Uint8Array | undefined;
  /** The content of a CSV or TSV file. Without it, `bytes` is decoded. */
  readonly text?: string | undefined;
}

export function OfficePreview({ kind, bytes, text }: OfficePreviewProps) {
  const viewer = useLoaded(useCallback(() => renderOfficeFile({ kind, bytes, text }), [kind, bytes, text]));
  if (viewer.status === "failed") return <OfficeNotice text="This file can't be previewed here. Open it to see it." />;
  return (viewer.status === "loaded" && viewer.value) || <Skeleton className="size-full" />;
}

async function renderOfficeFile({ kind, bytes, text }: OfficePreviewProps): Promise<ReactNode> {
  if (kind === "csv") {
    const decoded = text ?? decodeText(bytes ?? new Uint8Array());
    if (decoded === undefined) throw new Error("not text");
    return renderExcerpt(readTextSheet(decoded), (sheets) => <SheetPreview sheets={sheets} />);
  }
  if (!bytes) return undefined;
  switch (kind) {
    case "sheet":
      return renderExcerpt(await readXlsxPreview(bytes), (sheets) => <SheetPreview sheets={sheets} />);
    case "deck":
      return renderExcerpt(await readPptxPreview(bytes), (slides) => <DeckPreview slides={slides} />);
    case "doc":
      return renderExcerpt(await readDocxPreview(bytes), (blocks) => <DocumentPreview blocks={blocks} />);
  }
}

function renderExcerpt<Item>({ items, isPartial }: Excerpt<Item>, render: (items: readonly Item[]) => ReactNode) {
  return (
    <div className="flex size-full flex-col">
      <div className="min-h-0 flex-1">{render(items)}</div>
      {isPartial && (
        <PreviewFootnote>Only the beginning of this file is shown. Download it to read the rest.</PreviewFootnote>
      )}
    </div>
  );
}
