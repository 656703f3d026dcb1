import { join } from "node:path";
import { parseArgs } from "node:util";
import { PRODUCT_NAME, showApp } from "./app";
import { startBrowser } from "./host/browser";
import { BrowserGone } from "./host/devtools";
import { takeInstance } from "./instance/instance";
import { WindowMemory } from "./window/window-memory";

const { values: options, positionals: parameters } = parseArgs({
  options: {
    data: { type: "string", default: "" },
    page: { type: "string", default: "" },
    browser: { type: "string", default: "" },
  },
  allowPositionals: true,
});

/** The platform settings, sent by the parent process. The platform starts in parallel; only the page waits for it. */
const settings = new Promise<object>((resolve) => process.once("message", (message: object) => resolve(message)));

/** Clean-up steps, added during start-up and run in reverse order on quit. */
const endings: (() => unknown)[] = [];
let isQuitting = false;
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP", "disconnect"] as const) process.on(signal, quit);

const instance = await takeInstance(options.data, parameters).catch(giveUp);
if (!instance) await leave({ kind: "handed-over" });
else {
  endings.push(() => instance.release());
  await tell({ kind: "first" });

  const memory = new WindowMemory(options.data);
  endings.push(() => memory.flush());
  const browser = await startBrowser({
    program: options.browser,
    profile: join(options.data, "browser"),
    title: PRODUCT_NAME,
    ground: memory.ground,
    usualZoom: memory.usualZoom,
  }).catch(giveUp);
  endings.push(() => browser.close());
  browser.ended.then(quit);

  await showApp({ browser, memory, instance, parameters, settings, options, quit }).catch((problem) =>
    problem instanceof BrowserGone ? quit() : giveUp(problem),
  );
}

async function quit(): Promise<void> {
  if (isQuitting) return;
  isQuitting = true;
  for (const end of endings.reverse()) await end();
  process.exit();
}

/** Cleans up and reports why the window could not open. The platform stays usable in a plain browser. */
async function giveUp(problem: Error): Promise<never> {
  if (isQuitting) return new Promise(() => {}); // `quit` is about to exit the process.
  isQuitting = true;
  for (const end of endings.reverse()) await end();
  return leave({ kind: "no-window", reason: problem.message });
}

async function leave(report: object): Promise<never> {
  await tell(report);
  process.exit();
}

function tell(report: object): Promise<void> {
  return new Promise((resolve) => {
    if (process.send) process.send(report, () => resolve());
    else resolve();
  });
}
