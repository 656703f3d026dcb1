import { normalizeArtboard } from "../shared/design/artboard";
import { parseManifest, serializeManifest } from "../shared/design/manifest";
import type { DesignNode, DesignNodeInput } from "../shared/design/types";
import { CODE_FORMATS, type CodeFormat } from "../src/design/export/code-formats";
import { exportCode } from "../src/design/export/export-code";
import { resolveComponentRef } from "../src/design/model/components/component-graph";
import { deriveBoards } from "../src/design/model/document/derive-boards";
import { descendantsOf } from "../src/design/model/layer-tree";
import { type Benchmark, median } from "./benchmark";
import { generatedBoard } from "./large-design";

const ROUNDS = 15;
/**
 * The size ratio of the two designs. The smaller one is exported this many times, so that both measurements take about
 * as long.
 */
const SCALE = 10;

export const benchmarks: readonly Benchmark[] = CODE_FORMATS.map(({ id, label }) => ({
  name: `${label} code for each layer of 5,000 with 500 instances against 500 with 50`,
  limit: 1.5,
  measure: async () => compareExports(id),
}));

interface Design {
  readonly tree: DesignNode;
  readonly mains: (ref: string) => DesignNode | undefined;
  readonly layerCount: number;
}

function compareExports(format: CodeFormat): number {
  const [large, small] = [designOf(5000), designOf(500)];
  const run = ({ tree, mains }: Design) => exportCode(format, [tree], { name: "Board", tokens: "", mains });
  const ratios = Array.from({ length: ROUNDS }, () => {
    const start = performance.now();
    run(large);
    const middle = performance.now();
    for (let time = 0; time < SCALE; time++) run(small);
    const end = performance.now();
    return (middle - start) / large.layerCount / ((end - middle) / SCALE / small.layerCount);
  });
  return median(ratios);
}

/** Generates a design in which every tenth layer is an instance with its own text. */
function designOf(layerCount: number): Design {
  const main: DesignNodeInput = {
    id: "button",
    name: "Button",
    component: true,
    style: { display: "flex", padding: "8px" },
    children: [{ id: "label", type: "text", text: "Buy" }],
  };
  const instances = Array.from({ length: layerCount / 10 }, (_, index) => ({
    id: `buy-${index}`,
    instanceOf: "kit/button",
    overrides: { label: { text: `Buy ${index}` } },
  }));
  // Each instance adds two layers: itself and its label.
  const { tree } = generatedBoard("board", layerCount - 2 * instances.length);
  const artboards = new Map([
    ["kit", normalizeArtboard({ children: [main] })],
    ["board", normalizeArtboard({ children: [...(tree.children ?? []), ...instances] })],
  ]);
  const manifest = parseManifest(
    serializeManifest({ pages: [{ id: "page", artboards: [{ id: "kit" }, { id: "board" }] }] }),
  );
  const snapshot = { manifest, artboards, errors: new Map(), tokens: "" };
  const resolved = deriveBoards(snapshot, snapshot, "reload").artboards;
  const board = resolved.get("board");
  if (!board) throw new Error("There is no board");
  return {
    tree: board,
    mains: (ref) => resolveComponentRef(resolved, ref),
    layerCount: descendantsOf(board).length + 1,
  };
}
