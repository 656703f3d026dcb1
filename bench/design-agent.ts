import { normalizeArtboard } from "../shared/design/artboard";
import { parseManifest, serializeManifest } from "../shared/design/manifest";
import { reviewChanges } from "../src/design/agent/review/review-changes";
import { type DesignSnapshot, withTree } from "../src/design/model/document/snapshot";
import { setNodeStyle } from "../src/design/model/layer-tree";
import { type Benchmark, median } from "./benchmark";
import { withPage } from "./browser-page";
import type { StreamReplies } from "./design-agent-page";
import { largeDesign } from "./large-design";

const BATCHES = 60;
const WARM_UP = 20;
const REVIEWS = 400;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a streamed piece of text in a design chat of 200 rows against a new one (fails if a board renders again)",
    limit: 1.2,
    measure: () =>
      withPage("design-agent-page", async (page) => {
        // Combine several pieces, because the browser's clock is too coarse to measure one.
        const batch = [...Array<string>(11).fill("some words "), "next.\n\n"];
        const { times, hasCanvasRendered } = await page.evaluate<Awaited<ReturnType<StreamReplies>>, string[][]>(
          (batches) => globalThis.streamReplies([200, 0], batches),
          Array<string[]>(BATCHES).fill(batch),
        );
        const [long = Number.NaN, fresh = Number.NaN] = times.map((each) => median(each.slice(WARM_UP)));
        return hasCanvasRendered ? Number.POSITIVE_INFINITY : long / fresh;
      }),
  },
  {
    name: "the review of one changed layer among 200 boards against 2",
    limit: 2,
    measure: async () => {
      const boards = largeDesign().filter(({ id }) => id !== "huge");
      const designs = [boards, boards.slice(0, 2)].map((some) => ({ snapshot: designOf(some), times: [] as number[] }));
      for (let round = 0; round < REVIEWS; round++) {
        for (const { snapshot: before, times } of designs) {
          const tree = before.artboards.get("board-1");
          if (!tree) throw new Error("There is no board to change");
          const after = withTree(before, "board-1", setNodeStyle(tree, "loose", { "border-radius": `${round}px` }));
          const startedAt = performance.now();
          const changes = reviewChanges({ before, after }, after);
          times.push(performance.now() - startedAt);
          if (changes.length !== 1) return Number.POSITIVE_INFINITY;
        }
      }
      const [many = Number.NaN, few = Number.NaN] = designs.map(({ times }) => median(times));
      return many / few;
    },
  },
];

function designOf(boards: ReturnType<typeof largeDesign>): DesignSnapshot {
  return {
    manifest: parseManifest(serializeManifest({ pages: [{ id: "page", artboards: boards }] })),
    artboards: new Map(boards.map(({ id, tree }) => [id, normalizeArtboard(tree)])),
    errors: new Map(),
    tokens: "",
  };
}
