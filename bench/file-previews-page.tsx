import type { ReactNode } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { UnifiedDiffView } from "@/bot-settings/changes/unified-diff-view";
import { CodeFilePreview } from "@/computer/previews/code-file-preview";
import { DelimitedTablePreview } from "@/computer/previews/delimited-table-preview";
import "@/ui/page.css";

type PreviewFormat = "log" | "csv" | "diff";

declare global {
  /** Shows a file of 100 lines and one of 50 MB. Returns the time of a scroll frame for each. */
  var timeScrolling: (format: PreviewFormat) => Promise<{ small: number; large: number }>;
}

const PREVIEWS: Readonly<Record<PreviewFormat, (text: string) => ReactNode>> = {
  log: (text) => <CodeFilePreview text={text} />,
  csv: (text) => <DelimitedTablePreview text={text} />,
  diff: (text) => <UnifiedDiffView text={text} />,
};
const LARGE_BYTES = 50 * 1024 * 1024;
const LAST_LINE = "the last line";
const RUNS = 15;
const FRAMES = 200;
/**
 * Each scroll test moves by `STEP` pixels per frame, for `SWEEP` frames in each direction. That distance is less than
 * the height of the small file.
 */
const SWEEP = 20;
const STEP = 60;

globalThis.timeScrolling = async (format) => {
  // Use lines of equal length, so that both files fill the screen equally.
  const logLine = (index: number) =>
    `${String(index).padStart(7, "0")},2026-01-01,info,request ${(index * 7919) % 10} handled\n`;
  const file = (lines: number) => Array.from({ length: lines }, (_, index) => logLine(index)).join("") + LAST_LINE;
  const small = await showPreview(format, file(100));
  const large = await showPreview(format, file(Math.ceil(LARGE_BYTES / logLine(0).length)));

  scrollTo(large, large.scrollHeight);
  if (!large.textContent.includes(LAST_LINE)) throw new Error("The last line cannot be reached");

  const times = { small: Number.POSITIVE_INFINITY, large: Number.POSITIVE_INFINITY };
  for (let run = 0; run < RUNS; run++) {
    // Take the fastest runs: other processes can only add time.
    times.small = Math.min(times.small, timeFrames(small, 200));
    times.large = Math.min(times.large, timeFrames(large, large.scrollHeight / 2));
  }
  return times;
};

/** Returns the preview's scrolling element. */
async function showPreview(format: PreviewFormat, text: string): Promise<HTMLElement> {
  const box = document.body.appendChild(document.createElement("div"));
  box.style.cssText = "width: 560px; height: 500px; contain: strict";
  flushSync(() => createRoot(box).render(PREVIEWS[format](text)));
  await document.fonts.ready;
  const scroller = box.querySelector("section");
  if (!scroller) throw new Error("The preview has no scrolling area");
  return scroller;
}

function timeFrames(scroller: HTMLElement, top: number): number {
  const start = performance.now();
  for (let frame = 0; frame < FRAMES; frame++) scrollTo(scroller, top + STEP * Math.abs((frame % (2 * SWEEP)) - SWEEP));
  return (performance.now() - start) / FRAMES;
}

/** Scrolls and runs the script and layout work of the frame synchronously, so that no idle time is measured. */
function scrollTo(scroller: HTMLElement, top: number): void {
  scroller.scrollTop = top;
  scroller.dispatchEvent(new Event("scroll"));
  scroller.getBoundingClientRect();
}
