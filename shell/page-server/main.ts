import { parseArgs } from "node:util";
import { getRequestListener } from "@hono/node-server";
import { listenOnLoopback } from "@shared/start/listen";
import { createPageFileHandler } from "@shared/start/page-files";

// Serves the built page to an ordinary browser. Used with a hosted platform and without a window, when neither the
// local platform nor the shell serves the page.
const { values: options } = parseArgs({
  options: {
    port: { type: "string", default: "0" },
    page: { type: "string", default: "" },
    settings: { type: "string", default: "{}" },
  },
});
const settings: object = JSON.parse(options.settings);

const respond = getRequestListener(createPageFileHandler(options.page, settings));
listenOnLoopback(Number(options.port), (server) => server.on("request", respond)).then(
  ({ port }) => process.send?.({ kind: "ready", pageAddress: `http://localhost:${port}`, settings }),
  (error: NodeJS.ErrnoException) => {
    const reason = error.code === "EADDRINUSE" ? "port-taken" : error.message;
    process.send?.({ kind: "failed", reason }, () => process.exit(1));
  },
);
process.on("disconnect", () => process.exit());
