// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { drawPage } from "@/ui/drawn-page";
import { useTypewriterReveal } from "./use-typewriter-reveal";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function Reply({ id, text, streaming }: { readonly id: string; readonly text: string; readonly streaming: boolean }) {
  const { shown, revealing } = useTypewriterReveal(id, text, streaming);
  return <output data-revealing={revealing}>{shown}</output>;
}

const shown = () => document.querySelector("output")?.textContent.trimEnd();
const isRevealing = () => document.querySelector("output")?.dataset.revealing === "true";
const wait = (ms: number) => act(async () => void (await vi.advanceTimersByTimeAsync(ms)));

test("a reply grows word by word, and is whole soon after it has ended", async () => {
  const text = `Hello there, ${"this goes on ".repeat(40)}to the end`;
  const page = await drawPage(<Reply id="m1" text={text} streaming />);
  expect(shown()).toBe("Hello");
  await wait(100);
  expect(shown()?.length).toBeLessThan(text.length / 2);
  await wait(5000);
  expect(shown()).toBe(text.slice(0, -" end".length));
  expect(isRevealing()).toBe(true);
  await page.draw(<Reply id="m1" text={text} streaming={false} />);
  await wait(50);
  expect([shown(), isRevealing()]).toEqual([text, false]);
  await page.leave();
});

test("drawn anew while it grows, a reply starts from what has arrived; a whole one is there at once", async () => {
  let page = await drawPage(<Reply id="m2" text="One two" streaming />);
  await page.leave();
  page = await drawPage(<Reply id="m2" text="One two three" streaming />);
  expect(shown()).toBe("One two three");
  await page.leave();
  page = await drawPage(<Reply id="m3" text="One two three" streaming={false} />);
  expect([shown(), isRevealing()]).toEqual(["One two three", false]);
  await page.leave();
});
