import { replaceImageRefs } from "./image-refs";
import { startPageBridge } from "./page-bridge";
import { HTML_SHOW_CHANNEL } from "./show-messages";
import { type ShowTheme, themeCss } from "./show-theme";

const HTML_SHOW_STYLE_ID = "orvane-theme";

const HTML_SHOW_BASE_CSS = `
html{background:var(--background);color:var(--foreground);font:14px/1.5 var(--font-sans);-webkit-font-smoothing:antialiased;-moz-osx-font-smoothing:grayscale;-webkit-text-size-adjust:none;text-size-adjust:none;scrollbar-width:none}
html::-webkit-scrollbar{display:none}
body{margin:0}
code,kbd,pre,samp{font-family:var(--font-mono)}
:focus-visible{outline:2px solid var(--ring);outline-offset:-2px}
`;

/** A tag may hold ">" inside its quotes. */
const ATTRIBUTES = String.raw`(?:(?=[\s/])(?:"[^"]*"|'[^']*'|[^"'>])*)?>`;
const BEGINNING = new RegExp(
  String.raw`^\s*(?:<!doctype${ATTRIBUTES}\s*)?(?:<html${ATTRIBUTES}\s*)?(<head${ATTRIBUTES})?`,
  "i",
);

/**
 * The page with the app's theme and the bridge in its head, before anything of its own. A page that brings the theme's
 * style element itself stays as it is.
 */
export function prepareHtmlShowPage(page: string, theme: ShowTheme, token: string): string {
  if (page.includes(`id="${HTML_SHOW_STYLE_ID}"`)) return page;
  const markup = maskInertHtml(page);
  const tags = htmlShowHeadTags(markup, theme, token);
  // Behind anything else, a browser opens no head.
  const [beginning = "", head] = BEGINNING.exec(markup) ?? [];
  const start = page.slice(0, beginning.length);
  const rest = page.slice(beginning.length);
  if (head) return start + tags + rest;
  if (beginning.trim()) return `${start}<head>${tags}</head>${rest}`;
  const body = /<body[\s>]/i.test(markup) ? page : `<body>${page}</body>`;
  return `<!doctype html><html><head>${tags}</head>${body}</html>`;
}

/** What a page needs in its head and does not have yet. */
function htmlShowHeadTags(markup: string, theme: ShowTheme, token: string): string {
  const hasCharset = /<meta\b[^>]*\bcharset\b/i.test(markup.slice(0, 4096));
  const hasViewport = /<meta\b[^>]*\bname\s*=\s*["']?viewport\b/i.test(markup);
  return [
    hasCharset ? "" : '<meta charset="utf-8">',
    hasViewport ? "" : '<meta name="viewport" content="width=device-width, initial-scale=1">',
    `<style id="${HTML_SHOW_STYLE_ID}">${themeCss(theme)}${HTML_SHOW_BASE_CSS}</style>`,
    `<script>${previewBridgeScript(token)}</script>`,
  ].join("");
}

function previewBridgeScript(token: string): string {
  const settings = { channel: HTML_SHOW_CHANNEL, token, styleId: HTML_SHOW_STYLE_ID, baseCss: HTML_SHOW_BASE_CSS };
  return `(${startPageBridge})(${JSON.stringify(settings)},${themeCss},${replaceImageRefs})`;
}

const INERT_ELEMENTS = "script|style|textarea|title|xmp|iframe|noembed|noframes|noscript|template";
const INERT = new RegExp(
  String.raw`<!--[\s\S]*?(?:-->|$)|(<(${INERT_ELEMENTS})(?=[\s>/])[^>]*>)[\s\S]*?(?=</\2[\s>/]|$)|<plaintext[\s\S]*$`,
  "gi",
);

/** Blanks out what a browser does not read as tags; every other character keeps its place. */
function maskInertHtml(page: string): string {
  return page.replace(INERT, (inert: string, tag = "") => tag + " ".repeat(inert.length - tag.length));
}
