// @vitest-environment happy-dom
import { afterEach, expect, onTestFinished, test, vi } from "vitest";

afterEach(() => vi.unstubAllGlobals());

let width = 0;

async function loadModule() {
  vi.resetModules();
  vi.stubGlobal("matchMedia", (condition: string) => ({
    get matches() {
      return width <= Number(/\d+/.exec(condition)?.[0]);
    },
  }));
  return import("./layout-class");
}

test("the width decides, but the desktop app's window is never a phone", async () => {
  const { currentLayoutClass } = await loadModule();
  const layoutClasses = () =>
    [767, 768, 1023, 1024].map((wide) => {
      width = wide;
      return currentLayoutClass();
    });
  expect(layoutClasses()).toEqual(["phone", "tablet", "tablet", "zoravar"]);
  vi.stubGlobal("vyr", {});
  expect(layoutClasses()).toEqual(["tablet", "tablet", "tablet", "zoravar"]);
  vi.stubGlobal("vyr", { remoteClient: { active: true } });
  expect(layoutClasses()[0]).toBe("phone");
});

test("a shell keeps its layout until it ends", async () => {
  const { currentLayoutClass, lockLayout } = await loadModule();
  width = 1000;
  const ends = [lockLayout(), lockLayout()];
  width = 390;
  expect(currentLayoutClass()).toBe("tablet");
  ends[0]?.();
  expect(currentLayoutClass()).toBe("tablet");
  ends[1]?.();
  expect(currentLayoutClass()).toBe("phone");
});

test("a printed page keeps its layout, although paper is narrow", async () => {
  const { currentLayoutClass, lockLayoutWhilePrinting } = await loadModule();
  onTestFinished(lockLayoutWhilePrinting());
  width = 1000;
  dispatchEvent(new Event("beforeprint"));
  width = 737;
  expect(currentLayoutClass()).toBe("tablet");
  dispatchEvent(new Event("afterprint"));
  expect(currentLayoutClass()).toBe("phone");
});
