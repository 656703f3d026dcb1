import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import type { Bot } from "@/lib/records/bot";
import { Sidebar } from "@/sidebar";
import { createAppStore } from "@/store/app-store";
import { fakeBot } from "@/store/fake-records";
import { AppStoreContext } from "@/store/hooks";

/** Counts the DOM updates of each avatar in the sidebar's list over a few seconds, after the initial animations. */
export type CountUpdates = (busy: readonly boolean[]) => Promise<readonly number[]>;

/** Returns the script time needed to animate `faces` working avatars for `frames` frames. */
export type TimeFrames = (faces: number, frames: number) => Promise<number>;

declare global {
  var countUpdates: CountUpdates;
  var timeFrames: TimeFrames;
}

/** Matches list rows only: working bots appear a second time above the list. */
const FACES_IN_LIST = "li svg[data-state]";

const SETTLED_MS = 3000;
const WATCHED_MS = 3000;

globalThis.countUpdates = async (busy) => {
  const { container, remove } = showSidebar(busy);
  // Without CSS, the sidebar's header pushes the list out of view.
  container.querySelector(FACES_IN_LIST)?.scrollIntoView();
  await sleep(SETTLED_MS);
  const faces = [...container.querySelectorAll(FACES_IN_LIST)];
  const counts = faces.map(() => 0);
  const observer = new MutationObserver((changes) => {
    for (const { target } of changes) {
      const face = faces.findIndex((candidate) => candidate.contains(target));
      if (face >= 0) counts[face] = (counts[face] ?? 0) + 1;
    }
  });
  observer.observe(container, { subtree: true, attributes: true, childList: true });
  await sleep(WATCHED_MS);
  observer.disconnect();
  remove();
  return counts;
};

globalThis.timeFrames = async (count, frames) => {
  const { request, runNextFrame } = manualFrames();
  const original = globalThis.requestAnimationFrame;
  globalThis.requestAnimationFrame = request;
  const { remove } = showSidebar(Array.from({ length: count }, () => true));
  await sleep(100);
  const startedAt = performance.now();
  for (let frame = 0; frame < frames; frame++) runNextFrame(startedAt + (frame * 1000) / 60);
  const time = performance.now() - startedAt;
  remove();
  globalThis.requestAnimationFrame = original;
  return time;
};

/** Mounts the real sidebar, without a backend, with one bot per entry of `busy`. */
function showSidebar(busy: readonly boolean[]): { readonly container: Element; remove(): void } {
  const store = createAppStore();
  const bots = busy.map((isBusy, index): Bot => fakeBot(`b${index}`, { busy: isBusy }));
  store.dispatch({ type: "hydrate", bots, groups: [], sections: [], computerControl: {} });
  const container = document.body.appendChild(document.createElement("div"));
  const root = createRoot(container);
  flushSync(() =>
    root.render(
      <AppStoreContext value={store}>
        <Sidebar />
      </AppStoreContext>,
    ),
  );
  return {
    container,
    remove() {
      root.unmount();
      container.remove();
    },
  };
}

/** A fake `requestAnimationFrame` that is stepped manually, so that no idle time is measured. */
function manualFrames() {
  let waiting: FrameRequestCallback[] = [];
  return {
    request: (callback: FrameRequestCallback) => waiting.push(callback),
    runNextFrame(now: number) {
      const due = waiting;
      waiting = [];
      for (const callback of due) callback(now);
    },
  };
}

function sleep(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
