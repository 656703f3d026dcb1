import { isNativeShell } from "@/lib/bridge/bridge";
import { PdfPreview, type PdfPreviewProps } from "./pdf-preview";

/** Closes the thumbnail pane of the browser's PDF viewer, which would cover half of a narrow panel. */
const VIEWER_OPTIONS = "#navpanes=0&view=FitH";

/**
 * Shows a PDF in the browser's own viewer, which the phone's web view lacks. The viewer does not run in a sandboxed
 * frame, so an object URL must have the type "application/pdf": HTML would run with the app's origin.
 */
export function EmbeddedPage({ url, title, style }: PdfPreviewProps) {
  if (isNativeShell()) return <PdfPreview url={url} title={title} style={style} />;
  return (
    <iframe src={url + VIEWER_OPTIONS} title={title} style={style} className="block size-full border-0 bg-white" />
  );
}
