/* Compares an imported board with the browser's own picture of the website. */
import { createReadStream, readFileSync, statSync } from "node:fs";
import { createServer, type RequestListener } from "node:http";
import type { AddressInfo } from "node:net";
import { extname, join, normalize } from "node:path";
import type { Page } from "playwright-core";
import { canvasPage } from "../shared/design/canvas-page/canvas-page";
import type { WebsiteImport } from "../shared/design/website-import";

const TYPES: Readonly<Record<string, string>> = {
  ".html": "text/html",
  ".css": "text/css",
  ".js": "text/javascript",
  ".svg": "image/svg+xml",
};

export interface Site {
  readonly url: string;
  close(): void;
}

/** Serves a website on the loopback interface. */
export async function serveSite(listener: RequestListener): Promise<Site> {
  const server = createServer(listener).listen(0, "127.0.0.1");
  await new Promise((resolve) => server.once("listening", resolve));
  const close = () => {
    server.close();
    server.closeAllConnections();
  };
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, close };
}

export function serveFolder(folder: string): Promise<Site> {
  return serveSite((request, response) => {
    const path = normalize(new URL(request.url ?? "/", "http://site").pathname);
    const file = join(folder, path);
    if (!statSync(file, { throwIfNoEntry: false })?.isFile()) return response.writeHead(404).end();
    response.setHeader("content-type", TYPES[extname(file)] ?? "application/octet-stream");
    if (extname(file) === ".html") response.end(withoutOtherSites(readFileSync(file, "utf8")));
    else createReadStream(file).pipe(response);
  });
}

/** Removes style sheets from other hosts, because tests must not use the network. */
function withoutOtherSites(html: string): string {
  return html.replace(/<link[^>]*href="https?:[^>]*>/g, "");
}

/** Renders an imported board as the canvas does. */
export async function showBoard(page: Page, board: WebsiteImport): Promise<void> {
  const { title, tree, width, height } = board;
  const fonts = { fontStylesheetUrl: "", fontFilesUrl: "" };
  await page.setViewportSize({ width, height });
  await page.setContent(canvasPage({ id: "board", title, tree, tokens: "", width, height, fonts }));
}

interface Seen {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

interface SeenWord extends Seen {
  readonly text: string;
  readonly isHeading: boolean;
}

export interface Appearance {
  readonly words: readonly SeenWord[];
  /** The visible boxes with a background or a border. */
  readonly boxes: readonly Seen[];
}

/** Returns the visible text and boxes of a page, within the area of a board. */
export function appearanceOf(
  page: Page,
  area: { readonly width: number; readonly height: number },
): Promise<Appearance> {
  return page.evaluate(({ width, height }) => {
    const look = { checkOpacity: true, checkVisibilityCSS: true };
    const words: SeenWord[] = [];
    const boxes: Seen[] = [];
    for (const element of document.body.querySelectorAll("*")) {
      if (!element.checkVisibility(look) || element.closest("svg, canvas, script")) continue;
      const style = getComputedStyle(element);
      const rect = element.getBoundingClientRect();
      const isOpaque = (color: string) => !/rgba\(.*, 0\)/.test(color);
      const hasBorder = style.borderTopWidth !== "0px" && isOpaque(style.borderTopColor);
      const isPainted = hasBorder || isOpaque(style.backgroundColor);
      if (isPainted && isSeen(element, rect)) boxes.push(toSeenBox(rect));
      for (const node of element.childNodes) {
        if (!(node instanceof Text)) continue;
        for (const { 0: text, index } of node.data.matchAll(/\S+/g)) {
          const range = document.createRange();
          range.setStart(node, index);
          range.setEnd(node, index + text.length);
          const place = range.getBoundingClientRect();
          const isHeading = !!element.closest("h1, h2, h3, h4, h5, h6");
          if (isSeen(element, place)) words.push({ text: text.toLowerCase(), isHeading, ...toSeenBox(place) });
        }
      }
    }
    return { words, boxes };

    function toSeenBox({ left, top, width: w, height: h }: DOMRect): Seen {
      return { x: left + scrollX, y: top + scrollY, w, h };
    }

    /** Whether the element is inside the area and not clipped by an ancestor. */
    function isSeen(element: Element, rect: DOMRect): boolean {
      const { x, y, w, h } = toSeenBox(rect);
      if (w < 2 || h < 2 || x < 0 || y < 0 || x + w > width || y + h > height) return false;
      for (let outer: Element | null = element; outer && outer !== document.body; outer = outer.parentElement) {
        if (getComputedStyle(outer).overflow === "visible") continue;
        const frame = outer.getBoundingClientRect();
        if (
          rect.left >= frame.right ||
          rect.right <= frame.left ||
          rect.top >= frame.bottom ||
          rect.bottom <= frame.top
        ) {
          return false;
        }
      }
      return true;
    }
  }, area);
}

/** Returns everything that is missing on the board or has another position there. */
export function findDifferences(site: Appearance, board: Appearance) {
  const isNear = (first: number, second: number, distance: number) => Math.abs(first - second) <= distance;
  const isSameBox = (a: Seen, b: Seen) =>
    isNear(a.x, b.x, 2) && isNear(a.y, b.y, 2) && isNear(a.x + a.w, b.x + b.w, 2) && isNear(a.y + a.h, b.y + b.h, 2);
  const isOnLine = (a: Seen, b: Seen) => isNear(a.x, b.x, 8) && isNear(a.y + a.h / 2, b.y + b.h / 2, 3);
  const lost = site.words.filter(
    (word) => !board.words.some((other) => other.text === word.text && isOnLine(word, other)),
  );
  return {
    boxes: site.boxes.filter((box) => !board.boxes.some((other) => isSameBox(box, other))),
    headings: site.words.filter(
      (word) => word.isHeading && !board.words.some((other) => other.text === word.text && isSameBox(word, other)),
    ),
    lostWords: lost,
    shareOfLostWords: lost.length / site.words.length,
  };
}
