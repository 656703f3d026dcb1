import { parseArgs } from "node:util";
import { serve } from "@hono/node-server";
import { pageFiles } from "@shared/start/page-files";

// Serves the built page to an ordinary browser when neither the shell nor the local platform is there to do it: with a
// hosted platform and no window.
const { values: options } = parseArgs({
  options: {
    port: { type: "string", default: "0" },
    page: { type: "string", default: "" },
    settings: { type: "string", default: "{}" },
  },
});
const settings: object = JSON.parse(options.settings);

const server = serve(
  { fetch: pageFiles(options.page, settings), hostname: "127.0.0.1", port: Number(options.port) },
  ({ port }) => process.send?.({ kind: "ready", pageAddress: `http://localhost:${port}`, settings }),
);
server.once("error", (error: NodeJS.ErrnoException) => {
  const reason = error.code === "EADDRINUSE" ? "port-taken" : error.message;
  process.send?.({ kind: "failed", reason }, () => process.exit(1));
});
process.on("disconnect", () => process.exit());
