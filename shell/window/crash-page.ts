import type { Background } from "../host/browser";

/** The path of the page shown after repeated crashes. */
export const CRASH_PAGE_PATH = "/page-down";

/** Replaces the browser's own crash page. It has no scripts, so it cannot crash again. */
export function crashPage({ color, isDark }: Background): Response {
  const document = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>Orvane</title>
<link rel="icon" href="/orvane-icon.png">
<style>
  :root { color-scheme: ${isDark ? "dark" : "light"}; background: ${color}; font: 14px/1.45 system-ui, sans-serif; }
  body { margin: 0; height: 100vh; display: grid; place-content: center; justify-items: center; gap: 8px; text-align: center; }
  h1 { margin: 0; font-size: 16px; font-weight: 600; }
  p { margin: 0 16px 12px; opacity: 0.7; }
  a { padding: 6px 14px; border-radius: 8px; background: CanvasText; color: Canvas; font-weight: 500; text-decoration: none; forced-color-adjust: none; }
</style>
<h1>Orvane stopped twice in a row</h1>
<p>Your bots and their threads are safe.</p>
<a href="/">Reload</a>
</html>`;
  return new Response(document, { headers: { "content-type": "text/html; charset=utf-8" } });
}
