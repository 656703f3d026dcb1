import { once } from "node:events";
import type { AddressInfo } from "node:net";
import { WebSocketServer } from "ws";
import type { Benchmark } from "./benchmark";
import { withPage } from "./browser-page";

const RUNS = 3;
const OUTPUT_BYTES = 20 * 1024 * 1024;
const CHUNK = `${"output ".repeat(9)}\r\n`.repeat(64);
const SET_TITLE = "\x1b]0;done\x07";

export const benchmarks: readonly Benchmark[] = [
  {
    name: "terminal: printing 20 MB in the panel, against a bare xterm on the same socket",
    limit: 1.2,
    async measure() {
      const server = new WebSocketServer({ host: "127.0.0.1", port: 0 });
      await once(server, "listening");
      server.on("connection", (socket) => {
        for (let sent = 0; sent < OUTPUT_BYTES; sent += CHUNK.length) socket.send(CHUNK);
        socket.send(SET_TITLE);
      });
      const url = `ws://127.0.0.1:${(server.address() as AddressInfo).port}`;
      return withPage("terminal-page", async (page) => {
        await page.context().grantPermissions(["local-network-access"]);
        const times = { panel: [] as number[], bare: [] as number[] };
        for (let run = 0; run < RUNS; run++) {
          for (const kind of ["panel", "bare"] as const) {
            times[kind].push(await page.evaluate(({ kind, url }) => window.timePrinting(kind, url), { kind, url }));
          }
        }
        // Take the fastest runs: other processes can only add time.
        return Math.min(...times.panel) / Math.min(...times.bare);
      }).finally(() => server.close());
    },
  },
];
