import { escapeHtml } from "@shared/values/escape-html";

/** The name of the form field and of the local storage entry that contain the CSRF token; see `WebSessions`. */
export const PROOF = "orvane-web-proof";

const SEND_PROOF = `<script>
  addEventListener("formdata", ({ formData }) => formData.set("${PROOF}", localStorage.getItem("${PROOF}") ?? ""));
</script>`;

/** Wraps `body` in the web site's layout. `body` is HTML: pass all untrusted text through `escapeHtml`. */
export function webPage(title: string, body: string): string {
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<link rel="icon" href="data:,">
<title>${escapeHtml(title)} · Orvane</title>
<style>
  :root { color-scheme: light dark; font: 15px/1.6 system-ui, sans-serif; }
  body { max-width: 34rem; margin: 10vh auto; padding: 0 1.25rem; }
  h1 { font-size: 1.4rem; line-height: 1.3; }
  label { display: grid; gap: 0.25rem; margin: 1rem 0; }
  input, button { font: inherit; padding: 0.5rem 0.75rem; border-radius: 8px; border: 1px solid GrayText; }
  button { cursor: pointer; }
  form + article { margin-top: 1.5rem; }
  article { border-top: 1px solid color-mix(in srgb, CanvasText 15%, transparent); padding: 0.75rem 0; }
  article p { margin: 0.25rem 0; overflow-wrap: anywhere; white-space: pre-wrap; }
  pre { padding: 0.5rem 0.75rem; border-radius: 8px; background: color-mix(in srgb, CanvasText 6%, transparent); white-space: pre-wrap; overflow-wrap: anywhere; }
  header { display: flex; align-items: baseline; gap: 1rem; }
  header > :first-child { flex: 1; min-width: 0; overflow-wrap: anywhere; }
  .quiet, time { opacity: 0.7; font-size: 0.87rem; }
  .code, code { font-family: ui-monospace, monospace; }
  p > code { overflow-wrap: anywhere; user-select: all; }
  .code { font-size: 1.4rem; letter-spacing: 0.2em; }
  .error { color: light-dark(#a72025, #f87b73); }
</style>
</head>
<body>${body}${body.includes("<form") ? SEND_PROOF : ""}</body>
</html>`;
}
