/*
 * The letters of icon fonts look right only in the site's own font, which the board lacks, so they become pictures.
 */

import { ignored } from "@shared/errors/ignored";
import type { PageBox, PageRecord } from "../page-snapshot";
import { waitAtMost } from "./waiting";

export interface LetterLook {
  /** The value of the CSS `font` shorthand. */
  readonly font: string;
  readonly color: string;
  readonly letterSpacing: string;
}

interface QueuedLetter extends LetterLook {
  readonly record: PageRecord;
  readonly text: string;
}

const FONT_TIMEOUT_MS = 1500;
/** The resolution of the pictures, in pixels per CSS pixel. */
const SCALE = 2;

const PRIVATE_USE = /^[\s\u{e000}-\u{f8ff}\u{f0000}-\u{10fffd}]+$/u;
/** Matches the names of icon fonts. Some of them render words such as "home" as icons. */
const ICON_FONTS =
  /material (?:icons|symbols)|font ?awesome|bootstrap-icons|glyphicons|icomoon|ionicons|octicons|dashicons|remixicon|tabler-icons|feather|lucide|phosphor|icofont|themify|linearicons|fontello|codicon|boxicons|line ?awesome|simple-line-icons|elegant ?icons/i;
const MAX_LETTER_LENGTH = 40;

export function isLetterShape(words: string, fontFamily: string): boolean {
  const text = words.trim();
  if (text === "" || text.length > MAX_LETTER_LENGTH) return false;
  const [firstFamily = ""] = fontFamily.split(",");
  return PRIVATE_USE.test(text) || (!/\s/.test(text) && ICON_FONTS.test(firstFamily));
}

export function letterStyle(style: CSSStyleDeclaration): LetterLook {
  const { fontStyle, fontWeight, fontSize, fontFamily, color, letterSpacing } = style;
  return { font: `${fontStyle} ${fontWeight} ${fontSize} ${fontFamily}`, color, letterSpacing };
}

export class LetterShapes {
  readonly #queue: QueuedLetter[] = [];

  /** Returns a record for the letter. `drawAll` later sets its picture. */
  add(text: string, look: LetterLook, box: PageBox): PageRecord {
    const record: PageRecord = { t: "", ...box, s: {} };
    this.convertRecord(record, text, look);
    return record;
  }

  /** Changes an existing record to that of the letter. */
  convertRecord(record: PageRecord, text: string, look: LetterLook): void {
    record.t = "#letter-shape";
    this.#queue.push({ record, text: text.trim(), ...look });
  }

  async drawAll(): Promise<void> {
    const fonts = new Set(this.#queue.map(({ font }) => font));
    const loading = [...fonts].map((font) =>
      document.fonts.load(font).catch(ignored("the letter is drawn in a fallback font")),
    );
    if (loading.length > 0) await waitAtMost(FONT_TIMEOUT_MS, Promise.all(loading));
    for (const letter of this.#queue) {
      const src = drawLetter(letter);
      if (src) Object.assign(letter.record, { t: "img", src, alt: "", n: "Icon" });
    }
  }
}

/** Draws the letter and returns the picture as a data URL. */
function drawLetter({ record, text, font, color, letterSpacing }: QueuedLetter): string | undefined {
  const canvas = document.createElement("canvas");
  canvas.width = SCALE * Math.max(1, Math.ceil(record.w));
  canvas.height = SCALE * Math.max(1, Math.ceil(record.h));
  const context = canvas.getContext("2d");
  if (!context) return undefined;
  context.scale(SCALE, SCALE);
  context.font = font;
  if (letterSpacing !== "normal") context.letterSpacing = letterSpacing;
  context.fillStyle = color;
  // The record's box covers the line, whose baseline is one ascent below its top.
  context.fillText(text, 0, context.measureText(text).fontBoundingBoxAscent);
  const picture = canvas.toDataURL("image/png");
  return picture.startsWith("data:image/png") ? picture : undefined;
}
