import { escapeAttribute } from "../../values/escape-html";
import { fadedInStyle, keyframesCss, usedAnimations } from "../animations";
import { BOARD_DEFAULTS, elementResetCss } from "../element-reset";
import { type FontService, googleFontLinks } from "../fonts/stylesheets";
import { wrapInDefaultFont } from "../fonts/usage";
import { styleText } from "../html/style-text";
import { nodeToHtml, spansToHtml } from "../html/writer";
import { MODE_NAME } from "../ids";
import { textRuns } from "../spans";
import { hasTextBlocks, lineElement, textLines } from "../text-lines";
import { scopedTokenCss } from "../tokens/scoped-token-css";
import type { DesignNode, DesignStyle } from "../types";
import { maskRules } from "./mask-rules";

export interface CanvasPageInput {
  readonly id: string;
  /** The board's name. */
  readonly title: string;
  readonly tree: DesignNode;
  /** The text of tokens.css. */
  readonly tokens: string;
  readonly width: number;
  readonly height: number;
  readonly mode?: string;
  readonly fonts: FontService;
}

/** The relative path from the folder of the HTML pages to the design's images. */
const ASSETS_FROM_CANVAS = "../../../design/assets/";

/** The name of the `meta` element that holds the board's id. */
export const ARTBOARD_META = "orvane-design-artboard";

/** Returns a board's standalone HTML page, which looks the same as on the canvas. Equal boards give identical pages. */
export function canvasPage({ id, title, tree, tokens, width, height, mode, fonts }: CanvasPageInput): string {
  const page = mapImageSources(tree);
  const modeAttribute = mode && MODE_NAME.test(mode) ? ` data-mode="${mode}"` : "";
  return [
    "<!doctype html>",
    '<html lang="en">',
    "<head>",
    '<meta charset="utf-8">',
    `<meta name="viewport" content="width=${width}">`,
    `<meta name="${ARTBOARD_META}" content="${escapeAttribute(id)}">`,
    `<title>${escapeAttribute(title)}</title>`,
    googleFontLinks(fonts, [wrapInDefaultFont([tree])], tokens),
    "<style>",
    scopedTokenCss(tokens, "body"),
    elementResetCss(),
    "html, body { margin: 0; padding: 0; }",
    `body { ${styleText(BOARD_DEFAULTS)} }`,
    maskRules(page, { width, height }),
    `body { position: relative; width: ${width}px; min-height: ${height}px; }`,
    // As on the canvas, the root layer always fills the board, regardless of its own size.
    "body > [data-node] { position: absolute !important; inset: 0 !important; width: 100% !important; height: 100% !important; }",
    "[data-shader] { position: relative; isolation: isolate; }",
    keyframesCss(usedAnimations(tree)),
    "</style>",
    "</head>",
    `<body${modeAttribute}>`,
    nodeToHtml(page, "", textToHtml),
    "</body>",
    "</html>",
    "",
  ].join("\n");
}

/**
 * Returns a text layer's content as HTML. In lists and texts with paragraph spacing, each line is an element without an
 * id.
 */
function textToHtml(node: DesignNode): string {
  if (!hasTextBlocks(node)) return spansToHtml(textRuns(node), { br: true });
  const lines = textLines(node).map((runs, index) => {
    const { tag, style } = lineElement(node, index);
    const css = styleText(style);
    return `<${tag}${css && ` style="${escapeAttribute(css)}"`}>${runs.length > 0 ? spansToHtml(runs) : "<br>"}</${tag}>`;
  });
  return lines.join("");
}

function mapImageSources(node: DesignNode): DesignNode {
  const style: Record<string, string> = {};
  for (const [name, value] of Object.entries({ ...node.style, ...fadedInStyle(node.style) })) {
    style[name] = value.replace(/(url\(\s*["']?)assets\//gi, `$1${ASSETS_FROM_CANVAS}`);
  }
  const mapped: DesignNode = { ...node, style: style satisfies DesignStyle };
  return {
    ...mapped,
    ...(node.src !== undefined && { src: node.src.replace(/^assets\//, ASSETS_FROM_CANVAS) }),
    ...(node.children && { children: node.children.map(mapImageSources) }),
  };
}
