import { useCallback } from "react";
import { desktopBridge, isNativeShell } from "@/lib/bridge/bridge";
import { useLoading } from "@/lib/loading/use-loading";
import { Skeleton } from "@/ui";
import { mayHaveScripts } from "./pdf-document";
import { PdfPreview, type PdfPreviewProps } from "./pdf-preview";
import { PreviewFootnote } from "./preview-parts";

/** Closes the thumbnail pane of the browser's PDF viewer, which would cover half of a narrow panel. */
const VIEWER_OPTIONS = "#navpanes=0&view=FitH";

/**
 * Shows a PDF in the browser's own viewer, which the phone's web view lacks. The viewer does not run in a sandboxed
 * frame, so an object URL must have the type "application/pdf": HTML would run with the app's origin. Except in
 * the desktop app, the viewer also runs scripts in the PDF, which could show a fake password prompt. A PDF that may
 * contain scripts is therefore rendered with pdf.js, which does not run them.
 */
export function EmbeddedPage({ url, title, style }: PdfPreviewProps) {
  const isNative = isNativeShell();
  const check = useCallback(() => mayHaveScripts(url), [url]);
  const isChecked = !isNative && !desktopBridge();
  const { loaded } = useLoading(check, { isEnabled: isChecked });
  if (isNative) return <PdfPreview url={url} title={title} style={style} />;
  if (isChecked && loaded.status === "loading") return <Skeleton className="size-full" />;
  if (loaded.value) {
    return (
      <div style={style} className="flex size-full flex-col">
        <PdfPreview url={url} title={title} />
        <PreviewFootnote>Scripts in this PDF do not run here. Download the file to use them.</PreviewFootnote>
      </div>
    );
  }
  return (
    <iframe src={url + VIEWER_OPTIONS} title={title} style={style} className="block size-full border-0 bg-white" />
  );
}
