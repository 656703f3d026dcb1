import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import type { Bot } from "@/lib/records/bot";
import { Sidebar } from "@/sidebar";
import { createAppStore } from "@/store/app-store";
import { fakeBot } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";

/** How often each face in the sidebar's list was drawn again within some seconds, once it had settled. */
export type CountDrawings = (busy: readonly boolean[]) => Promise<readonly number[]>;

/** How long the page's scripts took for the frames of so many working faces. */
export type TimeFrames = (faces: number, frames: number) => Promise<number>;

declare global {
  var countDrawings: CountDrawings;
  var timeFrames: TimeFrames;
}

/** Above the list, those at work are shown once more. */
const FACES_IN_LIST = "li svg[data-state]";

const SETTLED_MS = 3000;
const WATCHED_MS = 3000;

globalThis.countDrawings = async (busy) => {
  const { place, remove } = showSidebar(busy);
  place.querySelector(FACES_IN_LIST)?.scrollIntoView(); // without style sheets, the head of the sidebar is tall
  await passed(SETTLED_MS);
  const faces = [...place.querySelectorAll(FACES_IN_LIST)];
  const counts = faces.map(() => 0);
  const observer = new MutationObserver((changes) => {
    for (const { target } of changes) {
      const face = faces.findIndex((candidate) => candidate.contains(target));
      if (face >= 0) counts[face] = (counts[face] ?? 0) + 1;
    }
  });
  observer.observe(place, { subtree: true, attributes: true, childList: true });
  await passed(WATCHED_MS);
  observer.disconnect();
  remove();
  return counts;
};

globalThis.timeFrames = async (count, frames) => {
  const { request, drawNext } = frameByFrame();
  const original = globalThis.requestAnimationFrame;
  globalThis.requestAnimationFrame = request;
  const { remove } = showSidebar(Array.from({ length: count }, () => true));
  await passed(100);
  const startedAt = performance.now();
  for (let frame = 0; frame < frames; frame++) drawNext(startedAt + (frame * 1000) / 60);
  const time = performance.now() - startedAt;
  remove();
  globalThis.requestAnimationFrame = original;
  return time;
};

/** The real sidebar with one bot for each entry, and no backend behind it. */
function showSidebar(busy: readonly boolean[]): { readonly place: Element; remove(): void } {
  const store = createAppStore();
  const bots = busy.map((isBusy, index): Bot => fakeBot(`b${index}`, { busy: isBusy }));
  store.dispatch({ type: "hydrate", bots, groups: [], sections: [], computerControl: {} });
  const place = document.body.appendChild(document.createElement("div"));
  const root = createRoot(place);
  flushSync(() =>
    root.render(
      <AppStoreContext value={store}>
        <Sidebar />
      </AppStoreContext>,
    ),
  );
  return {
    place,
    remove() {
      root.unmount();
      place.remove();
    },
  };
}

/** Frames that come when told to, so that only work counts and no waiting. */
function frameByFrame() {
  let waiting: FrameRequestCallback[] = [];
  return {
    request: (draw: FrameRequestCallback) => waiting.push(draw),
    drawNext(now: number) {
      const due = waiting;
      waiting = [];
      for (const draw of due) draw(now);
    },
  };
}

function passed(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
