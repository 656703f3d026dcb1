import { MAX_SIDE } from "@shared/design/limits";
import { z } from "zod";
import type { OffscreenBrowser } from "../../host/offscreen/offscreen-browser";
import type { OffscreenPage, PdfOptions } from "../../host/offscreen/offscreen-page";
import { boardDocument } from "../capture/board-document";
import { missingPictures, waitUntilStill } from "../capture/page-ready";
import { drawGradients } from "./pdf-gradients";
import { exportFileName } from "./save-target";

const DEFAULT_SCALE = 2;
const CSS_PX_PER_INCH = 96;
const POINTS_PER_CSS_PX = 72 / CSS_PX_PER_INCH;
/** Browsers take minutes on much larger pictures and then fail. */
const MAX_PICTURE_PIXELS = 150_000_000;

const side = z
  .number()
  .refine((value) => value !== 0)
  .transform((value) => Math.min(MAX_SIDE, Math.max(1, Math.round(value))));

/** The fields that requests for pictures and videos share. */
export const boardRequest = z.object({
  folder: z.string().min(1),
  html: z.string().min(1),
  width: side,
  height: side,
  name: z.string().catch("").transform(exportFileName),
});

const pictureRequest = boardRequest.extend({
  format: z.enum(["png", "svg", "pdf"]).catch("png"),
  scale: z
    .number()
    .transform((value) => Math.min(3, Math.max(1, Math.round(value) || DEFAULT_SCALE)))
    .catch(DEFAULT_SCALE),
  svg: z.string().startsWith("<svg").optional().catch(undefined),
});

export type PictureRequest = z.output<typeof pictureRequest>;

export function readPictureRequest(raw: unknown): PictureRequest {
  const { success, data } = pictureRequest.safeParse(raw);
  if (!success) throw new Error("Nothing to export");
  return data.format === "png" ? data : { ...data, scale: 1 };
}

/** Throws early if the browser could not render a picture of this size. */
export function checkPictureSize({ width, height, scale }: PictureRequest): void {
  if (width * height * scale ** 2 <= MAX_PICTURE_PIXELS) return;
  const size = `${width * scale} × ${height * scale}`;
  throw new Error(`A picture of ${size} pixels is too large. Choose a smaller scale, or PDF.`);
}

/** The content of an exported file, and the names of images missing from it. */
export interface ExportedContent {
  readonly content: string | Uint8Array;
  readonly missing: readonly string[];
}

/** Renders a picture. The images must already be embedded in the request's HTML. */
export async function renderPicture(offscreen: OffscreenBrowser, request: PictureRequest): Promise<ExportedContent> {
  const { html, width, height, scale, format } = request;
  const page = await offscreen.openPage({ width, height, scale });
  try {
    await page.makeTransparent();
    await page.load({ html: boardDocument({ html, width, height, background: "transparent" }) });
    await waitUntilStill(page);
    const missing = await missingPictures(page);
    if (format === "pdf") {
      await drawGradients(page);
      const pdf = await page.printToPdf(pdfOptions(width, height));
      removeInvertedMasks(pdf);
      return { content: cropPage(pdf, width, height), missing };
    }
    const drawing = format === "svg" ? foreignObjectSvg(page, width, height) : page.capture({ format: "png" });
    return { content: await drawing, missing };
  } finally {
    await page.close();
  }
}

/**
 * Options for a single page of this size, in CSS pixels. Rounding errors can create a second page, which `pageRanges`
 * omits.
 */
function pdfOptions(width: number, height: number): PdfOptions {
  return {
    printBackground: true,
    landscape: false,
    scale: 1,
    paperWidth: width / CSS_PX_PER_INCH,
    paperHeight: height / CSS_PX_PER_INCH,
    marginTop: 0,
    marginBottom: 0,
    marginLeft: 0,
    marginRight: 0,
    preferCSSPageSize: false,
    displayHeaderFooter: false,
    pageRanges: "1",
  };
}

/**
 * Replaces each inverted mask in a PDF by an ordinary, empty one. Browsers write masked content, and text that is
 * filled with a gradient, twice: with its mask, and with an inverted mask that hides all of it. Some viewers show a
 * thin line at the edge of the second copy, and those of GNOME ignore the inversion and show the whole copy. No bytes
 * are added or removed, because a PDF lists byte offsets.
 */
function removeInvertedMasks(pdf: Buffer): void {
  const text = pdf.toString("latin1");
  for (const { 0: inversion, 1: id, index } of text.matchAll(/(?<=\/G (\d+) 0 R\n)\/TR \d+ 0 R(?=>>)/g)) {
    const start = text.lastIndexOf(`\n${id} 0 obj\n`, index);
    const end = text.indexOf("\nendstream", start);
    const mask = text.slice(start, end);
    const size = /\/BBox \[0 0 (\S+ \S+)\]/.exec(mask)?.[1];
    if (start < 0 || !size || !mask.endsWith(`\n0 0 ${size} re\nf\n`)) continue;
    pdf.write("n", end - "f\n".length, "latin1"); // Ends the path without filling it.
    pdf.fill(" ", index, index + inversion.length);
  }
}

/**
 * Crops the page of a PDF to this size, in CSS pixels. Browsers make it up to 1.2 pixels larger, which shows as a white
 * line beside a coloured board. The new text takes as many bytes as the old one, because a PDF lists byte offsets.
 */
function cropPage(pdf: Buffer, width: number, height: number): Buffer {
  const box = /\n\/MediaBox \[0 0 ([\d.]+) ([\d.]+)\]\n/.exec(pdf.toString("latin1"));
  if (!box) return pdf;
  const [right, top] = [Number(box[1]), Number(box[2])];
  const tenths = [
    Math.ceil(10 * Math.max(0, top - height * POINTS_PER_CSS_PX)),
    Math.floor(10 * Math.min(right, width * POINTS_PER_CSS_PX)),
    Math.floor(10 * top),
  ];
  const cropped = `/MediaBox[0 ${tenths.map((side) => String(side / 10).replace(/^0\./, ".")).join(" ")}]`;
  if (cropped.length <= box[0].length) pdf.write(cropped.padEnd(box[0].length), box.index, "latin1");
  return pdf;
}

/**
 * Returns an SVG with the HTML in a `foreignObject`. Only browsers can display it, so it is used only for layers that
 * the editor could not convert to shapes.
 */
async function foreignObjectSvg(page: OffscreenPage, width: number, height: number): Promise<string> {
  const markup = await page.run(`new XMLSerializer().serializeToString(document.getElementById("export"))`);
  const size = `width="${width}" height="${height}"`;
  const start = `<svg xmlns="http://www.w3.org/2000/svg" ${size} viewBox="0 0 ${width} ${height}">`;
  return `${start}<foreignObject x="0" y="0" ${size}>${markup}</foreignObject></svg>\n`;
}
