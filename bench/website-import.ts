import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { serveSite } from "../e2e/website";
import { findBrowser } from "../scripts/browser.mjs";
import { build } from "../scripts/build.mjs";
import { snapshotToArtboard } from "../shell/design/website/snapshot-to-artboard";
import { OffscreenBrowser } from "../shell/host/offscreen/offscreen-browser";
import type { WebsitePage } from "../shell/host/offscreen/website-page";
import { type Benchmark, median } from "./benchmark";

const ELEMENTS = 10_000;
const ELEMENTS_PER_CARD = 10;
const RUNS = 5;
const LOAD_TIMES = { loadMs: 60_000, contentMs: 60_000 };
const NO_LIMIT = 1_000_000;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "reading and converting an element of a page with 10,000 elements and 2,000 pseudo-elements, against 1,000",
    limit: 1.5,
    measure: async () => {
      await build(["website-walker"]);
      const folder = mkdtempSync(join(tmpdir(), "orvane-bench-"));
      const offscreen = new OffscreenBrowser({ program: findBrowser() ?? "", folder });
      const site = await serveSite((request, response) => {
        response.setHeader("content-type", "text/html");
        response.end(cardsPage(Number(request.url?.slice(1)) / ELEMENTS_PER_CARD));
      });
      try {
        const open = async (elements: number) => {
          const page = await offscreen.openWebsite({ width: 1440, height: 900, userAgent: (own) => own });
          await page.load(`${site.url}/${elements}`, LOAD_TIMES);
          return page;
        };
        const [large, small] = [await open(ELEMENTS), await open(ELEMENTS / 10)];
        const times: { large: number; small: number }[] = [];
        for (let run = 0; run < RUNS; run++) {
          times.push({ large: await timeImport(large, ELEMENTS), small: await timeImport(small, ELEMENTS / 10) });
        }
        return median(times.map((time) => time.large)) / median(times.map((time) => time.small)) / 10;
      } finally {
        site.close();
        await offscreen.close();
        rmSync(folder, { recursive: true, force: true });
      }
    },
  },
];

/** Generates a page of cards. Each card has ten elements and two pseudo-elements. */
function cardsPage(cards: number): string {
  const card = `<section><h3>Title</h3><p>Some <b>bold</b> words, and <a href="/more">a link</a>.</p>
    <ul><li><i>One</i></li><li>Two</li></ul></section>`;
  return `<!doctype html><title>Cards</title><style>
    body { display: flex; flex-wrap: wrap; gap: 10px }
    section { border: 1px solid #ccc; background: #fafafa }
    li { list-style: none }
    li::before { content: "– "; position: relative; color: red }
  </style>${card.repeat(cards)}`;
}

/** Measures the import without the preceding scrolling and waiting. */
async function timeImport(page: WebsitePage, elements: number): Promise<number> {
  const walker = readFileSync("dist/website-walker/walker.js", "utf8");
  const options = JSON.stringify({ width: 1440, maxHeight: NO_LIMIT, maxRecords: NO_LIMIT, servedFonts: [] });
  const start = performance.now();
  const snapshot = await page.run(walker, `walker.readPage(${options})`);
  const { nodes } = snapshotToArtboard(snapshot, { maxHeight: NO_LIMIT, maxNodes: NO_LIMIT });
  const time = performance.now() - start;
  if (nodes < elements / 2) throw new Error(`Only ${nodes} layers were made`);
  return time;
}
