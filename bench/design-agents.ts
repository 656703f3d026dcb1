import { mkdtempSync, realpathSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { type BoardFixture, type DesignFiles, designFiles } from "../e2e/design";
import { findBrowser } from "../scripts/browser.mjs";
import { captureDesignPage } from "../shell/design/capture/capture-design-page";
import { createDesignStore } from "../shell/design/design-store";
import { createDesignMirrors } from "../shell/design/mirror/design-mirrors";
import { MEASURE_SCRIPT } from "../shell/design/mirror/measure-board";
import { OffscreenBrowser } from "../shell/host/offscreen/offscreen-browser";
import { type Benchmark, median } from "./benchmark";
import { generatedBoard, largeDesign } from "./large-design";

const RUNS = 9;
const BOARD = "board-0";
const ONE_BOARD = [generatedBoard(BOARD, 300)];

export const benchmarks: readonly Benchmark[] = [
  {
    name: "from a saved edit to an agent's new picture, in the large design against a design of that board",
    limit: 1.5,
    measure: async () => (await withMirror(largeDesign(), timeView)) / (await withMirror(ONE_BOARD, timeView)),
  },
  {
    name: "saving a board while previews are rendered against an idle mirror",
    limit: 1.5,
    measure: async () => (await withMirror(largeDesign(), timeSaves)) / (await withMirror(ONE_BOARD, timeSaves)),
  },
];

interface Mirrored {
  readonly files: DesignFiles;
  readonly store: ReturnType<typeof createDesignStore>;
  readonly mirrors: ReturnType<typeof createDesignMirrors>;
}

/**
 * Runs a measurement with a mirrored design. In the large design, the other boards are still waiting for their first
 * previews.
 */
async function withMirror(boards: BoardFixture[], measure: (mirrored: Mirrored) => Promise<number>): Promise<number> {
  const home = realpathSync(mkdtempSync(join(tmpdir(), "orvane-bench-")));
  const offscreen = new OffscreenBrowser({ program: findBrowser() ?? "", folder: join(home, "offscreen") });
  const store = createDesignStore({ userDataDir: join(home, "data") });
  const mirrors = createDesignMirrors({
    store,
    fonts: Promise.resolve({ fontStylesheetUrl: "", fontFilesUrl: "" }),
    capture: (page) => captureDesignPage(offscreen, { ...page, measureScript: MEASURE_SCRIPT }),
    log: () => {}, // Hides the error of a capture that `stopAll` aborts.
  });
  try {
    const files = designFiles(join(home, "design"));
    files.writeDesign(boards);
    await store.adopt(files.folder);
    await mirrors.start(files.folder);
    await mirrors.view(files.folder, [BOARD]);
    return await measure({ files, store, mirrors });
  } finally {
    await mirrors.stopAll();
    await offscreen.close();
    rmSync(home, { recursive: true, force: true, maxRetries: 5 });
  }
}

async function timeView({ files, mirrors }: Mirrored): Promise<number> {
  const times: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    files.writeBoard(BOARD, editedTree(run));
    const start = performance.now();
    const [view] = await mirrors.view(files.folder, [BOARD]);
    times.push(performance.now() - start);
    if (!view?.layout?.includes(`"Edit ${run}"`)) throw new Error("The view does not show the edit");
  }
  return median(times);
}

async function timeSaves({ files, store }: Mirrored): Promise<number> {
  const times: number[] = [];
  await sleep(1500); // The background renderer waits until edits pause.
  for (let run = 0; run < 5 * RUNS; run++) {
    const start = performance.now();
    await store.writeArtboard(files.folder, BOARD, editedTree(run));
    times.push(performance.now() - start);
    await sleep(50);
  }
  return median(times);
}

function editedTree(run: number): BoardFixture["tree"] {
  const tree = ONE_BOARD[0]?.tree;
  return { id: "root", ...tree, children: [{ id: "edit", text: `Edit ${run}` }, ...(tree?.children ?? [])] };
}
