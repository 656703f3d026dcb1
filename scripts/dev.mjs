import { once } from "node:events";
import { join, resolve } from "node:path";
import { build } from "./build.mjs";
import { readHostedSettings } from "./hosted-platform.mjs";
import { defaultDataFolder, parseCommandLine, parsePort } from "./options.mjs";
import { describeStartFailure, forkProgram, onShutdown, printReady } from "./processes.mjs";
import { exitWithError, projectFolder, setUp } from "./set-up.mjs";
import { ensureSpeech } from "./system-packages.mjs";

/** The ports and the data folder differ from those of `npm start`, so that both can run at once. */
const DEFAULT_PORTS = { local: "4880", hosted: "4882" };

const USAGE = `npm run dev -- [options]
  --port N    the page's port (default ${DEFAULT_PORTS.local}); the local platform uses N + 1. 0 picks free ones
  --data DIR  the data folder`;

const hosted = readHostedSettings();
const { values: options } = parseCommandLine(USAGE, {
  options: {
    port: { type: "string", default: hosted ? DEFAULT_PORTS.hosted : DEFAULT_PORTS.local },
    data: { type: "string", default: join(defaultDataFolder(), "dev") },
  },
});
const port = parsePort(options.port);
setUp({ forDevelopment: true });
if (!hosted) await build(["platform"]);

/** @type {import("node:child_process").ChildProcess | undefined} */
let platform;
onShutdown(() => (platform ? platform.kill("SIGTERM") : process.exit()));

// The platform needs the page's address for CORS and the page needs the platform's, so Vite listens first.
const pageAddress = await startVite(() => started.then(({ settings }) => settings));
const started = hosted ? Promise.resolve({ pageAddress, settings: { ...hosted, testing: "1" } }) : startPlatform();
printReady(await started);
console.log(`Component gallery: ${pageAddress}/gallery`);

/** Serves the page with hot reloading and returns its address. */
async function startVite(/** @type {() => Promise<object>} */ getSettings) {
  // `build` sets "production", which would turn off React's fast refresh.
  process.env.NODE_ENV = "development";
  const { createServer } = await import("vite");
  const vite = await createServer({
    root: projectFolder,
    clearScreen: false,
    server: { host: "127.0.0.1", port, strictPort: true },
    plugins: [
      {
        name: "orvane-settings",
        async transformIndexHtml(html) {
          const content = JSON.stringify(await getSettings())
            .replaceAll("&", "&amp;")
            .replaceAll('"', "&quot;");
          return html.replace(/(?<=<meta name="orvane-settings" content=")[^"]*/, () => content);
        },
      },
    ],
  });
  await vite.listen().catch((error) => exitWithError(describeStartFailure(error.message, port)));
  return `http://localhost:${new URL(vite.resolvedUrls?.local[0] ?? "").port}`;
}

async function startPlatform() {
  ensureSpeech();
  const platformPort = port === 0 ? 0 : port + 1;
  const args = ["--port", String(platformPort), "--data", resolve(options.data), "--page-address", pageAddress];
  platform = forkProgram("platform", [...args, "--faults"]);
  // Wait for "close", because "exit" can be emitted before the platform's last message.
  platform.once("close", (code) => process.exit(code ?? 0));
  /** @type {import("./processes.mjs").ServerReport} */
  const report = (await once(platform, "message"))[0];
  if (report.kind === "failed") exitWithError(describeStartFailure(report.reason, platformPort));
  if (report.kind === "taken") exitWithError("Orvane is already running with this data folder. Use --data DIR.");
  return report;
}
