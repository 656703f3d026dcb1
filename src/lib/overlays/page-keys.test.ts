// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { onPageKey } from "./page-keys";

test("Escape closes one panel at a time, starting with the one that was opened last", () => {
  const closed: string[] = [];
  const openLayer = (name: string) => {
    const stop = onPageKey(({ key }) => {
      if (key !== "Escape") return undefined;
      return () => {
        closed.push(name);
        stop();
      };
    });
  };
  const pressEscape = () => window.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", cancelable: true }));
  openLayer("inspector");
  openLayer("activity");
  pressEscape();
  expect(closed).toEqual(["activity"]);
  pressEscape();
  pressEscape();
  expect(closed).toEqual(["activity", "inspector"]);
});
