import { normalizeArtboard } from "../shared/design/artboard";
import { parseManifest, serializeManifest } from "../shared/design/manifest";
import type { DesignNodeInput } from "../shared/design/types";
import { deriveBoards } from "../src/design/model/document/derive-boards";
import { type DesignSnapshot, dirtyParts, withTree } from "../src/design/model/document/snapshot";
import { setNodeStyle } from "../src/design/model/layer-tree";
import { type Benchmark, median } from "./benchmark";
import { largeDesign } from "./large-design";

const INSTANCES_PER_BOARD = 20;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a commit on a board without instances, with 2,000 instances elsewhere against none",
    limit: 1.2,
    measure: async () => compareEdits([2000, 0], { board: "huge", layer: "loose", rounds: 2000 }),
  },
  {
    name: "changing a main with 2,000 instances against one with 200 (fails if another board is written)",
    limit: 12,
    measure: async () => compareEdits([2000, 200], { board: "kit", layer: "label", rounds: 40 }),
  },
];

interface Edit {
  readonly board: string;
  readonly layer: string;
  readonly rounds: number;
}

/** Alternates between the designs, so that changes of the machine's load affect both. */
function compareEdits(instanceCounts: readonly [number, number], { board, layer, rounds }: Edit): number {
  const runs = instanceCounts.map((count) => ({ count, snapshot: designWith(count), times: [] as number[] }));
  for (let round = 0; round < rounds; round++) {
    for (const run of runs) {
      const previous = run.snapshot;
      const tree = previous.artboards.get(board);
      if (!tree) throw new Error(`There is no board ${board}`);
      const start = performance.now();
      const edited = withTree(previous, board, setNodeStyle(tree, layer, { "border-radius": `${round}px` }));
      run.snapshot = deriveBoards(previous, edited, "commit");
      const written = dirtyParts(previous, run.snapshot).boards;
      run.times.push(performance.now() - start);
      if (written.length !== 1 + (board === "kit" ? run.count / INSTANCES_PER_BOARD : 0))
        return Number.POSITIVE_INFINITY;
    }
  }
  const [large = Number.NaN, small = Number.NaN] = runs.map(({ times }) => median(times));
  return large / small;
}

function designWith(instanceCount: number): DesignSnapshot {
  const main: DesignNodeInput = { id: "button", component: true, children: [{ id: "label", text: "Buy" }] };
  const instances = Array.from({ length: INSTANCES_PER_BOARD }, (_, index) => ({
    id: `buy-${index}`,
    instanceOf: "kit/button",
  }));
  const boards = [...largeDesign(), { id: "kit", tree: { children: [main] } }];
  const trees = boards.map(({ id, tree: { children = [] } }, index) => {
    const hasInstances = index > 0 && index <= instanceCount / INSTANCES_PER_BOARD;
    return [id, normalizeArtboard({ children: hasInstances ? [...children, ...instances] : children })] as const;
  });
  const manifest = parseManifest(serializeManifest({ pages: [{ id: "page", artboards: boards }] }));
  const snapshot = { manifest, artboards: new Map(trees), errors: new Map(), tokens: "" };
  return deriveBoards(snapshot, snapshot, "reload");
}
