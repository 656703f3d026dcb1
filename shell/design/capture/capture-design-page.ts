import { ignored } from "@shared/errors/ignored";
import type { OffscreenBrowser } from "../../host/offscreen/offscreen-browser";
import { waitUntilStill } from "./page-ready";

const MAX_LAYOUT_LENGTH = 60_000;

export interface DesignCapture {
  readonly png: Uint8Array;
  /** The result of the measuring script, or null if it failed. */
  readonly layout: string | null;
}

interface CaptureRequest {
  /** The path of the page's file, to which its relative URLs refer. */
  readonly file: string;
  /** The page's text. The file itself is not read, because another program may have added a script to it. */
  readonly html: string;
  /** In CSS pixels. */
  readonly width: number;
  readonly height: number;
  /** A script expression that evaluates to a textual description of the page's layers. */
  readonly measureScript: string;
}

/** Renders a board's HTML page, and describes its layers. */
export async function captureDesignPage(offscreen: OffscreenBrowser, request: CaptureRequest): Promise<DesignCapture> {
  const { file, html, width, height, measureScript } = request;
  const page = await offscreen.openPage({ width, height });
  try {
    await page.load({ file, html });
    await waitUntilStill(page).catch(ignored("a page without a body can still be captured"));
    const png = await page.capture({ format: "png" });
    const layout = await page.run(measureScript).catch(ignored("the picture is useful without the layout", null));
    return { png, layout: typeof layout === "string" ? layout.slice(0, MAX_LAYOUT_LENGTH) : null };
  } finally {
    await page.close();
  }
}
