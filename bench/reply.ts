import type { Page } from "playwright-core";
import { type Benchmark, median } from "./benchmark";
import { withPage } from "./browser-page";
import type { GrowReply } from "./reply-page";

const LENGTH = 20_000;
const STEPS = 400;
const RUNS = 9;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "a reply of 20,000 characters: the last tenth of its steps against the first",
    limit: 1.5,
    measure: () =>
      withPage("reply-page", async (page) => {
        const runs: (readonly number[])[] = [];
        for (let run = 0; run < RUNS; run++) runs.push(await growReply(page, "ours"));
        const tenth = STEPS / 10;
        // The first run is the warm-up.
        const warm = runs.slice(1);
        return (
          median(warm.map((times) => sum(times.slice(-tenth)))) /
          median(warm.map((times) => sum(times.slice(0, tenth))))
        );
      }),
  },
  {
    name: "a growing reply against the common React component for markdown",
    limit: 0.08,
    measure: () =>
      withPage("reply-page", async (page) => {
        const ours = sum(await growReply(page, "ours"));
        return ours / sum(await growReply(page, "plain"));
      }),
  },
];

/** A section that the reply repeats, so that early and late steps render the same mix of Markdown. */
const SECTION = `## A heading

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

const REPLY = SECTION.repeat(Math.ceil(LENGTH / SECTION.length)).slice(0, LENGTH);

function growReply(page: Page, renderer: Parameters<GrowReply>[0]): Promise<readonly number[]> {
  return page.evaluate(([kind, text, steps]) => globalThis.growReply(kind, text, steps), [
    renderer,
    REPLY,
    STEPS,
  ] as const);
}

function sum(times: readonly number[]): number {
  return times.reduce((total, time) => total + time, 0);
}
