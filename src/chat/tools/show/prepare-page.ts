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

/**
 * The page behind the app's theme and the bridge. Nothing of its own may come first, not even what looks like a comment,
 * or it could watch the bridge arrive and read the token. A browser joins the page's own `html` and `head` with these,
 * and its `meta` tags hold over them. A page that brings the theme's style element itself stays as it is.
 */
export function prepareHtmlShowPage(page: string, theme: ShowTheme, token: string): string {
  if (page.includes(`id="${HTML_SHOW_STYLE_ID}"`)) return page;
  return [
    "<!doctype html><html><head>",
    '<meta charset="utf-8">',
    '<meta name="viewport" content="width=device-width, initial-scale=1">',
    `<style id="${HTML_SHOW_STYLE_ID}">${themeCss(theme)}${HTML_SHOW_BASE_CSS}</style>`,
    `<script>${previewBridgeScript(token)}</script>`,
    page,
  ].join("");
}

/** Strict, so that no function of the page learns which of the bridge's has called it. */
function previewBridgeScript(token: string): string {
  const settings = { channel: HTML_SHOW_CHANNEL, token, styleId: HTML_SHOW_STYLE_ID, baseCss: HTML_SHOW_BASE_CSS };
  return `"use strict";(${startPageBridge})(${JSON.stringify(settings)},${themeCss},${replaceImageRefs})`;
}
