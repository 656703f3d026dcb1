import type { PageRecord } from "../page-snapshot";
import { keptStyle } from "./computed-style";
import { roundTenth, wordsRange } from "./geometry";
import { formatNumeral, pseudoContent } from "./pseudo-content";
import type { TextRegions } from "./text-regions";

const BULLETS: Readonly<Record<string, string>> = {
  disc: "•",
  circle: "◦",
  square: "▪",
  "disclosure-open": "▾",
  "disclosure-closed": "▸",
};
/** The width of the marker's box, which is wider than any marker; the text is aligned inside. */
const BOX_PX = 80;

/** Records the bullets and numbers of lists, for which browsers create no elements. */
export class ListMarkers {
  /** The number of the last item that was read, by list. */
  readonly #numbers = new Map<Element | null, number>();
  readonly #regions: TextRegions;

  constructor(regions: TextRegions) {
    this.#regions = regions;
  }

  /**
   * Returns a record for the bullet or number of a list item, or adds it to the item's text if it is displayed inside.
   * Browsers have no API for a marker's position, so it is computed as the browser does.
   */
  read(item: Element, record: PageRecord): PageRecord | undefined {
    const number = this.#numberOf(item);
    const { listStyleType, listStyleImage, listStylePosition } = getComputedStyle(item);
    const style = getComputedStyle(item, "::marker");
    const bullet = style.content === "normal" ? BULLETS[listStyleType] : undefined;
    const text = bullet ?? markerText(style.content, listStyleType, number);
    const line = text && listStyleImage === "none" && firstLine(item);
    if (!line) return undefined;

    const isInside = listStylePosition === "inside";
    if (isInside && record.tx) {
      const start = bullet ? `${bullet}\u00a0` : text;
      record.tx = start + record.tx;
      if (record.sp) record.sp = [{ text: start }, ...record.sp];
      return undefined;
    }
    const fontSize = Number.parseFloat(style.fontSize);
    const isRtl = getComputedStyle(item).direction === "rtl";
    const box = isInside ? line : item.getBoundingClientRect();
    const floats = this.#regions.edgesBeside(line, item);
    const edge = isRtl ? Math.min(box.right, floats.right) : Math.max(box.left, floats.left);
    const toBullet = isInside ? 0.6 * fontSize : 0.47 * fontSize + 8;
    const left = bullet ? edge + (isRtl ? toBullet : -toBullet) - BOX_PX / 2 : edge - (isRtl ? 0 : BOX_PX);
    const height = roundTenth(line.height);
    return {
      ...{ t: "::marker", x: roundTenth(left + scrollX), y: roundTenth(line.top + scrollY), w: BOX_PX, h: height },
      ...{ tx: text, th: height },
      s: { ...keptStyle(style), display: "inline", "text-align": bullet ? "center" : isRtl ? "left" : "right" },
    };
  }

  #numberOf(item: Element): number {
    const list = item.parentElement;
    const previous = this.#numbers.get(list) ?? (list instanceof HTMLOListElement ? list.start - 1 : 0);
    const number = item instanceof HTMLLIElement && item.hasAttribute("value") ? item.value : previous + 1;
    this.#numbers.set(list, number);
    return number;
  }
}

/** Returns the marker's text. It ends with a non-breaking space. */
function markerText(content: string, type: string, number: number): string {
  const isWritten = /^["']/.test(type);
  if (content !== "normal" || isWritten) {
    const { text } = pseudoContent(isWritten ? type : content, { count: () => number });
    return text.replace(/ $/, "\u00a0");
  }
  const digits = formatNumeral(number, type);
  return digits && `${digits}.\u00a0`;
}

function firstLine(item: Element): DOMRect | undefined {
  const texts = document.createTreeWalker(item, NodeFilter.SHOW_TEXT);
  for (let node = texts.nextNode(); node; node = texts.nextNode()) {
    const [line] = (node as Text).data.trim() ? wordsRange(node as Text).getClientRects() : [];
    if (line) return line;
  }
  return undefined;
}
