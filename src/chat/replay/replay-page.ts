import { escapeHtml } from "@shared/values/escape-html";

export interface RunReplay {
  readonly botName: string;
  readonly ask: string;
  readonly steps: readonly ReplayStep[];
  readonly answer: string;
  readonly at: number;
}

export interface ReplayStep {
  readonly label: string;
  readonly detail?: string;
  readonly ok?: boolean;
  readonly image?: string;
}

/** The page is opened outside the app, so it cannot use the design tokens. */
const STYLES = `
  :root { color-scheme: light dark; font: 15px/1.6 system-ui, sans-serif;
    --quiet: color-mix(in srgb, CanvasText 68%, Canvas); --line: color-mix(in srgb, CanvasText 14%, Canvas); }
  body { max-width: 44rem; margin: 0 auto; padding: 3rem 1.25rem; overflow-wrap: anywhere; }
  h1 { margin: 0; font-size: 1.5rem; line-height: 1.3; }
  h2 { margin: 2rem 0 0.5rem; font-size: 0.85rem; color: var(--quiet); }
  p { margin: 0; }
  .text { white-space: pre-wrap; }
  .quiet, footer { color: var(--quiet); font-size: 0.85rem; }
  ol { margin: 0; padding: 0; list-style: none; }
  li { display: grid; grid-template-columns: 2rem minmax(0, 1fr); padding: 0.6rem 0; border-top: 1px solid var(--line); }
  code { display: block; color: var(--quiet); font: 0.85rem/1.5 ui-monospace, monospace; white-space: pre-wrap; }
  img { max-width: 100%; margin-top: 0.5rem; border: 1px solid var(--line); border-radius: 8px; }
  .failed { color: light-dark(#a72025, #f87b73); }
  footer { margin-top: 3rem; }`;

/** One HTML document that needs no network and runs no script. */
export function renderRunReplayPage({ botName, ask, steps, answer, at }: RunReplay): string {
  const count = `${steps.length} ${steps.length === 1 ? "step" : "steps"}`;
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta http-equiv="content-security-policy" content="default-src 'none'; img-src data:; style-src 'unsafe-inline'">
<title>${escapeHtml(botName)} — run replay</title>
<style>${STYLES}
</style>
</head>
<body>
<h1>${escapeHtml(botName)}</h1>
<p class="quiet">${escapeHtml(new Date(at).toLocaleString())} · ${count}</p>
<h2>Asked</h2>
<p class="text">${escapeHtml(ask)}</p>
<h2>What it did</h2>
<ol>${steps.map(renderStep).join("\n")}</ol>
<h2>Answer</h2>
<p class="text">${escapeHtml(answer)}</p>
<footer>A run replay from <b>Orvane</b></footer>
</body>
</html>`;
}

function renderStep({ label, detail, ok, image }: ReplayStep, index: number): string {
  const number = index + 1;
  const content = [
    escapeHtml(label),
    ok === false && ' <span class="failed">Failed</span>',
    detail && `<code>${escapeHtml(detail)}</code>`,
    image && `<img src="${escapeHtml(image)}" alt="Screenshot at step ${number}">`,
  ];
  return `<li><span class="quiet">${number}</span><div>${content.filter(Boolean).join("")}</div></li>`;
}
