/* Measures the lines of a text as the browser has laid them out. */
import { type Look, RUN_PROPERTIES, readLook } from "./computed-look";

/** Consecutive characters with the same formatting. */
export interface TextRun {
  readonly text: string;
  /** The width in pixels; undefined if it is unknown. */
  readonly width?: number;
  readonly look: Look;
}

/** A line of text. Its position is in pixels from the top left corner of the export. */
export interface TextLine {
  readonly left: number;
  readonly right: number;
  readonly baseline: number;
  readonly runs: readonly TextRun[];
  /**
   * The bullet or number of a list item that starts on this line, and the edge of the item next to which it is placed.
   */
  readonly marker?: { readonly text: string; readonly x: number };
}

interface OpenLine {
  left: number;
  right: number;
  readonly top: number;
  readonly bottom: number;
  readonly baseline: number;
  readonly runs: { text: string; width: number; readonly look: Look; readonly holder: Element }[];
  marker?: TextLine["marker"];
}

const DEFAULT_FONT_SIZE = 16;
/** The minimum width of a visible space, because collapsed spaces have a rectangle too. */
const MIN_SPACE_WIDTH = 0.01;

export function measureTextLines(element: Element, origin: DOMRect): TextLine[] {
  const lines: OpenLine[] = [];
  const looks = new Map<Element, Look>();
  const readCachedLook = (holder: Element) => {
    const look = looks.get(holder) ?? readLook(getComputedStyle(holder), RUN_PROPERTIES);
    looks.set(holder, look);
    return look;
  };
  const markedItems = new Set<Element>();
  const range = document.createRange();
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);

  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    const holder = node.parentElement ?? element;
    const look = readCachedLook(holder);
    let offset = 0;
    for (const character of node.nodeValue ?? "") {
      range.setStart(node, offset);
      offset += character.length;
      range.setEnd(node, offset);
      const box = Array.from(range.getClientRects()).at(-1);
      const isSpace = /^\s$/.test(character);
      if (!box || box.height === 0 || (isSpace && box.width < MIN_SPACE_WIDTH)) continue;

      const [top, bottom] = [box.top - origin.top, box.bottom - origin.top];
      const [left, right] = [box.left - origin.left, box.right - origin.left];
      const middle = (top + bottom) / 2;
      let line = lines.at(-1);
      if (!line || middle < line.top || middle > line.bottom) {
        if (!line && isSpace) continue;
        const baseline = top + textBaseline(look, bottom - top);
        line = { left, right: isSpace ? left : right, top, bottom, baseline, runs: [] };
        lines.push(line);
      } else if (!isSpace) {
        line.left = Math.min(line.left, left); // Right-to-left text starts on the right.
        line.right = Math.max(line.right, right);
      }
      const run = line.runs.at(-1);
      if (run?.holder === holder) {
        run.text += character;
        run.width += box.width;
      } else line.runs.push({ text: character, width: box.width, look, holder });

      const item = isSpace ? null : holder.closest("li");
      if (item && element.contains(item) && !markedItems.has(item)) {
        markedItems.add(item);
        const { direction, listStyleType } = getComputedStyle(item);
        const side = direction === "rtl" ? "right" : "left";
        if (listStyleType !== "none") {
          line.marker = { text: markerOf(item), x: item.getBoundingClientRect()[side] - origin.left };
        }
      }
    }
  }
  return lines.map(({ left, right, baseline, runs, marker }) => ({
    left,
    right,
    baseline,
    runs: runs.map(({ text, width, look }) => ({ text, width, look })),
    ...(marker && { marker }),
  }));
}

function markerOf(item: Element): string {
  const isNumbered = item.parentElement?.tagName === "OL" || getComputedStyle(item).listStyleType === "decimal";
  return isNumbered ? `${Array.from(item.parentElement?.children ?? []).indexOf(item) + 1}.` : "•";
}

let measuringContext: CanvasRenderingContext2D | null | undefined;

/** Returns the distance from the top of a line box of this height to the text's baseline. */
function textBaseline(look: Look, lineHeight: number): number {
  const size = Number.parseFloat(look["font-size"] ?? "") || DEFAULT_FONT_SIZE;
  let [ascent, descent] = [0.8 * size, 0.2 * size];
  measuringContext ??= document.createElement("canvas").getContext("2d");
  if (measuringContext) {
    const {
      "font-style": style = "normal",
      "font-weight": weight = "400",
      "font-family": family = "sans-serif",
    } = look;
    measuringContext.font = `${style} ${weight} ${size}px ${family}`;
    const measured = measuringContext.measureText("Hg");
    if (measured.fontBoundingBoxAscent) {
      [ascent, descent] = [measured.fontBoundingBoxAscent, measured.fontBoundingBoxDescent];
    }
  }
  return (lineHeight - ascent - descent) / 2 + ascent;
}
