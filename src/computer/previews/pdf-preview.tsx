import { reasonOf } from "@shared/errors/reason";
import { type CSSProperties, useEffect, useRef, useState } from "react";
import { Spinner } from "@/ui";
import { openPdf } from "./pdf-document";
import { ScrollArea } from "./preview-parts";
import { useElementSize } from "./use-element-size";

const PDF_PREVIEW_MAX_PAGES = 60;
/** The width is snapped to this step, so that small resizes do not render all pages again. */
const WIDTH_STEP = 24;
const MAX_PIXEL_RATIO = 3;

export interface PdfPreviewProps {
  readonly url: string;
  readonly title: string;
  readonly style?: CSSProperties;
}

interface Progress {
  readonly pageCount: number;
  readonly rendered: number;
  readonly error?: string;
}

const NOT_STARTED: Progress = { pageCount: 0, rendered: 0 };

export function PdfPreview({ url, title, style }: PdfPreviewProps) {
  const pages = useRef<HTMLDivElement>(null);
  const width = Math.floor(useElementSize(pages).width / WIDTH_STEP) * WIDTH_STEP;
  const [{ pageCount, rendered, error }, setProgress] = useState(NOT_STARTED);

  useEffect(() => {
    const container = pages.current;
    if (!container || width === 0) return;
    const controller = new AbortController();
    setProgress(NOT_STARTED);
    renderPages(url, width, controller.signal, (canvas, number, pageCount) => {
      canvas.role = "img";
      canvas.ariaLabel = `${title}, page ${number}`;
      container.append(canvas);
      setProgress({ pageCount, rendered: number });
    }).catch((failure: unknown) => {
      if (!controller.signal.aborted) setProgress((progress) => ({ ...progress, error: reasonOf(failure) }));
    });
    return () => {
      controller.abort();
      container.replaceChildren();
    };
  }, [url, title, width]);

  return (
    <ScrollArea label={title} style={style} className="bg-inset py-3 [scrollbar-gutter:stable]">
      <div ref={pages} className="grid grid-cols-1 justify-items-center gap-3 *:bg-white *:shadow-sm" />
      {rendered === 0 && error === undefined && <Spinner label="Loading PDF" className="mx-auto my-8" />}
      {error !== undefined && (
        <p role="alert" className="p-4 text-center text-danger">
          This PDF couldn't be shown: {error}
        </p>
      )}
      {rendered === PDF_PREVIEW_MAX_PAGES && pageCount > rendered && (
        <p className="px-4 pt-3 text-center text-ink-secondary text-sm">
          Showing the first {rendered} of {pageCount} pages. Download it to read the rest.
        </p>
      )}
    </ScrollArea>
  );
}

/** Renders one page after another, `width` CSS pixels wide. `onPage` is not called once the signal has aborted. */
async function renderPages(
  url: string,
  width: number,
  signal: AbortSignal,
  onPage: (canvas: HTMLCanvasElement, number: number, pageCount: number) => void,
): Promise<void> {
  const pixelWidth = width * Math.min(devicePixelRatio || 1, MAX_PIXEL_RATIO);
  const loading = await openPdf(url);
  try {
    const pdf = await loading.promise;
    for (let number = 1; number <= Math.min(pdf.numPages, PDF_PREVIEW_MAX_PAGES) && !signal.aborted; number++) {
      const page = await pdf.getPage(number);
      const viewport = page.getViewport({ scale: pixelWidth / page.getViewport({ scale: 1 }).width });
      const canvas = document.createElement("canvas");
      canvas.width = Math.floor(viewport.width);
      canvas.height = Math.floor(viewport.height);
      canvas.style.width = `${width}px`;
      await page.render({ canvas, viewport }).promise;
      page.cleanup();
      if (!signal.aborted) onPage(canvas, number, pdf.numPages);
    }
  } finally {
    await loading.destroy();
  }
}
