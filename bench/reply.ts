import { chromium, type Page } from "playwright-core";
import { build } from "vite";
import { findBrowser } from "../scripts/browser.mjs";
import { type Benchmark, median } from "./benchmark";
import type { GrowReply } from "./reply-page";

const LENGTH = 20_000;
const STEPS = 400;
const RUNS = 9;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a reply of 20,000 characters: the last tenth of its steps against the first",
    limit: 1.5,
    measure: () =>
      withPage(async (page) => {
        const runs: (readonly number[])[] = [];
        for (let run = 0; run < RUNS; run++) runs.push(await grow(page, "ours"));
        const tenth = STEPS / 10;
        // The first run also compiles the scripts.
        const warm = runs.slice(1);
        return (
          median(warm.map((times) => sum(times.slice(-tenth)))) /
          median(warm.map((times) => sum(times.slice(0, tenth))))
        );
      }),
  },
  {
    name: "a growing reply against the common React component for markdown",
    limit: 0.25,
    measure: () =>
      withPage(async (page) => {
        const ours = sum(await grow(page, "ours"));
        return ours / sum(await grow(page, "plain"));
      }),
  },
];

/** Every part of it holds the same mix, so that only its place in the reply differs. */
const PART = `## A heading

A paragraph with **bold words**, some \`code\`, [a link](https://example.com) and enough text to fill two lines of the page.

- A first item with *emphasis*
- A second one
  - and one inside it

| Name | Price |
| --- | ---: |
| Tea | 2.00 |
| Cake | 3.50 |

\`\`\`ts
export const total = (lines: Line[]) => lines.reduce((sum, line) => sum + line.net, 0);
\`\`\`

`;

const REPLY = PART.repeat(Math.ceil(LENGTH / PART.length)).slice(0, LENGTH);

function grow(page: Page, renderer: Parameters<GrowReply>[0]): Promise<readonly number[]> {
  return page.evaluate(([kind, text, steps]) => globalThis.growReply(kind, text, steps), [
    renderer,
    REPLY,
    STEPS,
  ] as const);
}

function sum(times: readonly number[]): number {
  return times.reduce((total, time) => total + time, 0);
}

/** A real browser with both renderers in it. Colours and formulas stay out: the other one has none. */
async function withPage(measure: (page: Page) => Promise<number>): Promise<number> {
  const scripts = await buildPage();
  const browser = await chromium.launch({ executablePath: findBrowser(), args: ["--disable-background-networking"] });
  try {
    const page = await browser.newPage();
    await page.route("**/*", (route) => {
      const name = new URL(route.request().url()).pathname.slice(1);
      const body =
        name === "" ? '<!doctype html><script type="module" src="/reply-page.js"></script>' : scripts.get(name);
      const contentType = name === "" ? "text/html" : "text/javascript";
      return body === undefined ? route.abort() : route.fulfill({ body, contentType });
    });
    await page.goto("http://benchmark.localhost/");
    await page.waitForFunction(() => "growReply" in globalThis);
    return await measure(page);
  } finally {
    await browser.close();
  }
}

async function buildPage(): Promise<ReadonlyMap<string, string>> {
  // Whatever runs this may be in development, where React costs more the longer a list is.
  process.env.NODE_ENV = "production";
  const built = await build({
    configFile: false,
    logLevel: "error",
    mode: "production",
    resolve: { tsconfigPaths: true },
    build: {
      write: false,
      rollupOptions: {
        input: "bench/reply-page.tsx",
        external: [/^shiki/, /^katex/],
        output: { entryFileNames: "[name].js", chunkFileNames: "[name].js" },
      },
    },
  });
  const outputs = [built].flat().flatMap((result) => ("output" in result ? result.output : []));
  return new Map(outputs.flatMap((file) => (file.type === "chunk" ? [[file.fileName, file.code] as const] : [])));
}
