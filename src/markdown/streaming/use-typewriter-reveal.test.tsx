// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { renderPage } from "@/ui/test-page";
import { useTypewriterReveal } from "./use-typewriter-reveal";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function Reply({ id, text, streaming }: { readonly id: string; readonly text: string; readonly streaming: boolean }) {
  const { shown, revealing } = useTypewriterReveal(id, text, streaming);
  return <output data-revealing={revealing}>{shown}</output>;
}

const revealedText = () => document.querySelector("output")?.textContent.trimEnd();
const isRevealing = () => document.querySelector("output")?.dataset.revealing === "true";
const advanceTime = (ms: number) => act(async () => void (await vi.advanceTimersByTimeAsync(ms)));

test("a reply is revealed word by word and completes soon after streaming ends", async () => {
  const text = `Hello there, ${"this goes on ".repeat(40)}to the end`;
  const page = await renderPage(<Reply id="m1" text={text} streaming />);
  expect(revealedText()).toBe("Hello");
  await advanceTime(100);
  expect(revealedText()?.length).toBeLessThan(text.length / 2);
  await advanceTime(5000);
  expect(revealedText()).toBe(text.slice(0, -" end".length));
  expect(isRevealing()).toBe(true);
  await page.rerender(<Reply id="m1" text={text} streaming={false} />);
  await advanceTime(50);
  expect([revealedText(), isRevealing()]).toEqual([text, false]);
  await page.unmount();
});

test("a remounted streaming reply and a complete reply both show their text immediately", async () => {
  let page = await renderPage(<Reply id="m2" text="One two" streaming />);
  await page.unmount();
  page = await renderPage(<Reply id="m2" text="One two three" streaming />);
  expect(revealedText()).toBe("One two three");
  await page.unmount();
  page = await renderPage(<Reply id="m3" text="One two three" streaming={false} />);
  expect([revealedText(), isRevealing()]).toEqual(["One two three", false]);
  await page.unmount();
});
