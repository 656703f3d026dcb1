// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { followScreenHistory } from "./screen-history";

afterEach(() => vi.unstubAllGlobals());

/** A browser history that moves asynchronously, as real ones do. */
function fakeHistory() {
  const entries: unknown[] = [{ phoneDepth: 2 }];
  let index = 0;
  const moves: (() => void)[] = [];
  vi.stubGlobal("history", {
    get state() {
      return entries[index];
    },
    pushState(state: unknown) {
      index += 1;
      entries.splice(index, entries.length, state);
    },
    replaceState(state: unknown) {
      entries[index] = state;
    },
    go: (by: number) =>
      moves.push(() => {
        index = Math.max(0, Math.min(entries.length - 1, index + by));
        window.dispatchEvent(new Event("popstate"));
      }),
  });
  return {
    go: (by: number) => history.go(by),
    async settle() {
      while (moves.length > 0) {
        moves.shift()?.();
        await new Promise((resolve) => setTimeout(resolve));
      }
      return history.state;
    },
  };
}

test("the browser's history follows the screens, whatever moves it", async () => {
  const browser = fakeHistory();
  let depth = 0;
  const screens = followScreenHistory((next) => showScreen(next));
  const showScreen = (next: number) => {
    depth = next;
    screens.show(next);
  };
  expect(await browser.settle()).toEqual({ phoneDepth: 0 }); // after a reload on a deeper screen
  showScreen(2);
  browser.go(-1);
  await browser.settle();
  expect(depth).toBe(1);

  browser.go(1); // forward is undone
  expect([await browser.settle(), depth]).toEqual([{ phoneDepth: 1 }, 1]);

  showScreen(0);
  showScreen(2); // before the step back has arrived
  expect([await browser.settle(), depth]).toEqual([{ phoneDepth: 2 }, 2]);
  browser.go(-2);
  expect([await browser.settle(), depth]).toEqual([{ phoneDepth: 0 }, 0]);
  screens.stop();
});
