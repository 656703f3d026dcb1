/* The build bundles this module into the script that runs inside a website. */

import { ignored } from "@shared/errors/ignored";
import type { PageSnapshot } from "../page-snapshot";
import { isTransparent } from "../paint";
import { BoardArea } from "./board-area";
import { ElementWalk } from "./element-walk";
import { expandMainScroller } from "./expand-scroller";
import { loadExternalSymbols } from "./external-symbols";
import { measureFallbacks, siteFonts } from "./font-fallback";
import { pageHeight } from "./geometry";
import { LetterShapes } from "./letter-shapes";
import { withMasks } from "./masks";
import { readOwnPictures } from "./own-pictures";
import { PseudoElements } from "./pseudo-elements";
import { wait, waitAtMost } from "./waiting";

export { siteFonts };

export interface WalkOptions {
  /** The width of the viewport. */
  readonly width: number;
  /** The maximum height of the page to read. */
  readonly maxHeight: number;
  readonly maxRecords: number;
  /** Those of `siteFonts` that boards load from the font service. */
  readonly servedFonts: readonly string[];
}

const MAX_TITLE = 120;
const SCROLL_STOP_MS = 120;
const SCROLL_END_MS = 400;
/** The maximum number of waits for a page that changes its text. Some never stop, such as an animated headline. */
const MAX_TEXT_WAITS = 8;
const MIN_SCROLL_STEP = 200;
const IMAGES_TIMEOUT_MS = 3000;

/** Triggers lazy loading, then records the page. */
export async function walkPage(options: WalkOptions): Promise<PageSnapshot> {
  expandMainScroller(options.maxHeight);
  await loadLazyContent(options.maxHeight);
  await loadExternalSymbols();
  return readPage(options);
}

/** Records everything that the page renders. */
export async function readPage({ width, maxHeight, maxRecords, servedFonts }: WalkOptions): Promise<PageSnapshot> {
  const height = Math.min(pageHeight(), maxHeight);
  const { body } = document;

  const area = new BoardArea({ width, height, maxRecords });
  const letters = new LetterShapes();
  const pseudo = new PseudoElements(area, letters);
  const root = (body && new ElementWalk(area, letters, pseudo).recordElement(body, "block")) ?? null;
  await pseudo.measure();
  await letters.drawAll();
  if (root) await withMasks(root);
  if (root) measureFallbacks(root, servedFonts);

  const style = body && getComputedStyle(body);
  const backgrounds = [style, getComputedStyle(document.documentElement)].map((each) => each?.backgroundColor);
  return {
    url: location.href,
    title: document.title.trim().slice(0, MAX_TITLE),
    width,
    height,
    fullHeight: pageHeight(),
    background: backgrounds.find((color) => color && !isTransparent(color)) ?? "rgb(255, 255, 255)",
    font: style?.fontFamily ?? "",
    color: style?.color ?? "",
    root,
    records: area.records,
    files: root ? await readOwnPictures(root) : {},
  };
}

/** Scrolls down the page and back, because many pages load or reveal their content only when it comes into view. */
async function loadLazyContent(maxHeight: number): Promise<void> {
  for (const image of document.querySelectorAll<HTMLImageElement>("img[loading=lazy]")) image.loading = "eager";
  // Some sites scroll their body instead of the window.
  const jumpTo = (top: number) => {
    finishAnimations();
    for (const page of [window, document.body]) page?.scrollTo({ top, behavior: "instant" });
  };
  const bottom = Math.min(pageHeight(), maxHeight);
  const step = Math.max(MIN_SCROLL_STEP, 0.9 * innerHeight);
  const stopKeeping = keepRevealedContent();
  for (let top = 0; top < bottom; top += step) {
    jumpTo(top);
    await wait(SCROLL_STOP_MS);
  }
  jumpTo(0);
  await wait(SCROLL_END_MS);
  stopKeeping();
  await waitForText();
  const loading = [...document.images].filter((image) => !image.complete);
  await waitAtMost(
    IMAGES_TIMEOUT_MS,
    Promise.all(loading.map((image) => image.decode().catch(ignored("a broken image is imported as one")))),
  );
  finishAnimations();
}

/**
 * Keeps revealed content visible while the page scrolls on, because many pages hide it again when it leaves the view.
 * On the first screen, changes are allowed: a header, for example, looks different at the top of the page. Returns the
 * function that stops this.
 */
function keepRevealedContent(): () => void {
  const known = new WeakSet(document.getAnimations());
  const revealed = new WeakSet<Element>();
  let frame = requestAnimationFrame(checkAnimations);
  function checkAnimations(): void {
    frame = requestAnimationFrame(checkAnimations);
    const started = document.getAnimations().filter((animation) => !known.has(animation));
    const fadingOut = new Set(started.filter(isFadeOut).map(targetOf));
    for (const animation of started) {
      known.add(animation);
      const target = targetOf(animation);
      if (!target || !revealed.has(target)) continue;
      const { top, bottom } = target.getBoundingClientRect();
      // An element that is only partly on the first screen may change, but must not disappear.
      if ((fadingOut.has(target) ? bottom : top) + scrollY <= innerHeight) continue;
      animation.pause();
      animation.currentTime = 0;
    }
    // Add the revealed elements after the loop, because one change can start several animations of an element.
    for (const target of started.map(targetOf)) if (target && !fadingOut.has(target)) revealed.add(target);
  }
  return () => cancelAnimationFrame(frame);
}

function targetOf({ effect }: Animation): Element | null {
  return effect instanceof KeyframeEffect ? effect.target : null;
}

function isFadeOut({ effect }: Animation): boolean {
  return effect instanceof KeyframeEffect && effect.getKeyframes().at(-1)?.opacity === "0";
}

/** Waits until numbers that count up when they come into view have reached their values. */
async function waitForText(): Promise<void> {
  for (let waits = 0; waits < MAX_TEXT_WAITS; waits++) {
    const before = document.body?.textContent;
    await wait(SCROLL_END_MS);
    if (document.body?.textContent === before) return;
  }
}

/** Ends the animations that reveal or hide content after scrolling, so that none is recorded half transparent. */
function finishAnimations(): void {
  for (const animation of document.getAnimations()) {
    const { effect, playState, playbackRate, timeline } = animation;
    if (playState !== "running" || playbackRate <= 0 || timeline !== document.timeline) continue;
    if (!(effect instanceof KeyframeEffect)) continue;
    const isEndless = effect.getComputedTiming().endTime === Number.POSITIVE_INFINITY;
    if (!isEndless) animation.finish();
  }
}
