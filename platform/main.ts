import { join } from "node:path";
import { parseArgs } from "node:util";
import { PICTURES_PATH } from "@shared/design/pictures-origin";
import { listenOnLoopback } from "@shared/start/listen";
import { takeLock } from "@shared/start/lock-file";
import { createPageFileHandler } from "@shared/start/page-files";
import { escapeConsoleOutput, ignoreOutputErrors } from "@shared/start/safe-output";
import { ROUTER_STAND_IN_PATH } from "@shared/this-pc/model-router";
import { openApp } from "./app";
import { fontServiceSettings } from "./fonts/service";
import { INTEGRATIONS_PATH } from "./image-service/pages";
import { serveHosts } from "./server/hosts";

const { values: options } = parseArgs({
  options: {
    port: { type: "string", default: "0" },
    data: { type: "string", default: "" },
    page: { type: "string", default: "" },
    "page-address": { type: "string" },
    faults: { type: "boolean", default: false },
  },
});

escapeConsoleOutput();
ignoreOutputErrors();

/** Reports the outcome of the start to the parent process, which waits for exactly one message. */
function report(message: object): void {
  if (process.send) process.send(message);
  else console.log(JSON.stringify(message));
}

/** Reports why the platform cannot start, and exits. */
function failStart(reason: string): never {
  report({ kind: "failed", reason });
  process.exit(1);
}

const taken = await takeLock(join(options.data, "in-use.json")).catch((error) =>
  failStart(`${options.data} can't be used (${error.message}). Choose another folder: npm start -- --data DIR`),
);
if ("takenBy" in taken) {
  report({ kind: "taken", pageAddress: taken.takenBy.address, settings: taken.takenBy.about });
  process.exit(0);
}
const lock = taken;

let hosts: ReturnType<Parameters<typeof serveHosts>[1]> | undefined;
const respondStarting = () => new Response("Starting", { status: 503 });
const server = await listenOnLoopback(Number(options.port), (listener) =>
  serveHosts(listener, () => hosts ?? { page: respondStarting, platform: respondStarting, services: [] }),
).catch((error: NodeJS.ErrnoException) => {
  lock.release();
  return failStart(error.code === "EADDRINUSE" ? "port-taken" : error.message);
});

const address = `http://127.0.0.1:${server.port}`;
const ownPageAddress = `http://localhost:${server.port}`;
const pageAddress = options["page-address"] ?? ownPageAddress;
const {
  app,
  services,
  firstAccount,
  signInKey,
  outboxPath,
  stop: stopServices,
} = await openApp({
  folder: options.data,
  address,
  pageAddress,
  hasFaults: options.faults,
});

const settings = {
  backendUrl: `${address}/v1`,
  webUrl: address,
  authServiceUrl: `${address}/sign-in`,
  authServiceKey: signInKey,
  imageServiceUrl: address + INTEGRATIONS_PATH,
  modelRouterUrl: address + ROUTER_STAND_IN_PATH,
  picturesUrl: address + PICTURES_PATH,
  ...fontServiceSettings(server.port),
  ...(options.faults && { testing: "1" }),
};
const page =
  pageAddress === ownPageAddress ? createPageFileHandler(options.page, settings) : () => Response.redirect(pageAddress);
hosts = { page, platform: app.fetch, services };
lock.publishAddress(ownPageAddress, settings);
report({ kind: "ready", pageAddress, settings, email: firstAccount.email, outbox: address + outboxPath });

// Without these listeners, an error in the background work for one bot would end the platform and stop all other bots.
for (const event of ["unhandledRejection", "uncaughtException"] as const)
  process.on(event, (error) => console.error("[platform] background work failed:", error));
let isStopping = false;
async function stop(): Promise<void> {
  if (isStopping) return;
  isStopping = true;
  lock.withdraw();
  server.close();
  await stopServices();
  lock.release();
  process.exit(0);
}
for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) process.on(signal, stop);
process.on("disconnect", stop);
