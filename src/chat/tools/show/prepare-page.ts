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
 * Prepends the theme and the bridge to a page. No part of the page may precede them, not even an apparent comment, or
 * it could observe the bridge script and read the token. The browser merges the page's own `html` and `head` into
 * these, and its `meta` tags take priority. A page that already has the theme's style element is returned unchanged.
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

/** Uses strict mode, so that the page cannot reach the bridge's functions through `Function.caller`. */
function previewBridgeScript(token: string): string {
  const settings = { channel: HTML_SHOW_CHANNEL, token, styleId: HTML_SHOW_STYLE_ID, baseCss: HTML_SHOW_BASE_CSS };
  return `"use strict";(${startPageBridge})(${JSON.stringify(settings)},${themeCss},${replaceImageRefs})`;
}
