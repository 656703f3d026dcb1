import type { CDPSession } from "playwright-core";
import { startDesignWindow } from "../e2e/design";
import { canShowWindows } from "../e2e/display";
import { prepareScreens, SCREENS } from "../e2e/every-screen";
import type { Benchmark } from "./benchmark";

const ROUNDS = 20;
/** The types of heap snapshot nodes to ignore: compiled code, and the browser's own objects. */
const NOT_SCRIPT_OBJECTS = ["code", "native", "synthetic"];

/** An empty list if there is no display, because these benchmarks measure a real window. */
export const benchmarks: readonly Benchmark[] = canShowWindows
  ? [
      {
        name: "screens: heap, DOM nodes and listeners after opening every screen 20 times, against once (the largest)",
        limit: 1.1,
        async measure() {
          const window = await startDesignWindow();
          try {
            const { page } = window;
            await prepareScreens(window);
            const session = await page.context().newCDPSession(page);
            await session.send("Performance.enable");
            const visitAll = async () => {
              for (const visit of Object.values(SCREENS)) await visit(page);
            };
            await visitAll();
            const first = await readMetrics(session);
            for (let round = 1; round < ROUNDS; round++) await visitAll();
            const last = await readMetrics(session);
            return Math.max(...last.map((value, index) => value / (first[index] ?? 0)));
          } finally {
            await window.stop();
          }
        },
      },
    ]
  : [];

/** Returns the size of script objects in bytes, and the numbers of DOM nodes and event listeners. */
async function readMetrics(session: CDPSession): Promise<readonly number[]> {
  // Collect several times, because objects released by a finaliser are only freed by the next collection.
  for (let run = 0; run < 3; run++) await session.send("HeapProfiler.collectGarbage");
  const { metrics } = await session.send("Performance.getMetrics");
  const counts = ["Nodes", "JSEventListeners"].map(
    (name) => metrics.find((metric) => metric.name === name)?.value ?? Number.NaN,
  );
  return [await readObjectSize(session), ...counts];
}

/**
 * Returns the heap size without compiled code. The browser recompiles frequently used functions into larger, faster
 * code, so that part grows during the first rounds even if the page leaks nothing.
 */
async function readObjectSize(session: CDPSession): Promise<number> {
  const chunks: string[] = [];
  const addChunk = ({ chunk }: { readonly chunk: string }) => void chunks.push(chunk);
  session.on("HeapProfiler.addHeapSnapshotChunk", addChunk);
  await session.send("HeapProfiler.takeHeapSnapshot", { reportProgress: false });
  session.off("HeapProfiler.addHeapSnapshotChunk", addChunk);
  const { snapshot, nodes }: HeapSnapshot = JSON.parse(chunks.join(""));
  const { node_fields: fields, node_types: types } = snapshot.meta;
  const [type, size] = [fields.indexOf("type"), fields.indexOf("self_size")];
  let total = 0;
  for (let node = 0; node < nodes.length; node += fields.length) {
    const isObject = !NOT_SCRIPT_OBJECTS.includes(types[0][nodes[node + type] ?? 0] ?? "");
    if (isObject) total += nodes[node + size] ?? 0;
  }
  return total;
}

/** A heap snapshot. The flat list `nodes` contains one entry per field of each node. */
interface HeapSnapshot {
  readonly snapshot: {
    readonly meta: { readonly node_fields: readonly string[]; readonly node_types: readonly [readonly string[]] };
  };
  readonly nodes: readonly number[];
}
