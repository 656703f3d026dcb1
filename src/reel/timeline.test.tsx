// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { renderPage } from "@/ui/test-page";
import { type ReelSceneProps, useTimeline, useTypedText } from "./timeline";

const TIMELINE = {
  length: 1000,
  beats: [
    { at: 0, name: "ask", cue: "listening" },
    { at: 300, name: "reply", cue: "proud" },
    { at: 700, name: "rest" },
  ],
} as const;

const calls: string[] = [];
const advanceTime = (ms: number) => act(async () => void (await vi.advanceTimersByTimeAsync(ms)));
const outputText = () => document.querySelector("output")?.textContent;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  calls.length = 0;
  delete document.documentElement.dataset.reducedMotion;
});

function Scene({ playing = true }: Partial<ReelSceneProps>) {
  const { still, isAt, hasReached } = useTimeline(TIMELINE, {
    playing,
    onCue: (state) => calls.push(state),
    onEnded: () => calls.push("ended"),
  });
  const typed = useTypedText("abcdefg", isAt("reply"), still, 2, 50);
  return <output>{[isAt("rest") ? "rest" : hasReached("reply") ? "reply" : "ask", typed].join(" ")}</output>;
}

test("a scene moves through its beats, sends its cues and ends once", async () => {
  const page = await renderPage(<Scene />);
  expect([outputText(), ...calls]).toEqual(["ask ", "listening"]);
  await advanceTime(300);
  await advanceTime(100);
  expect([outputText(), ...calls]).toEqual(["reply abcd", "listening", "proud"]);
  await advanceTime(300);
  expect(outputText()).toBe("rest abcdefg");
  await advanceTime(5000);
  expect(calls).toEqual(["listening", "proud", "ended"]);
  await page.unmount();
});

test("a removed scene sends nothing more", async () => {
  const page = await renderPage(<Scene />);
  await advanceTime(100);
  await page.unmount();
  await advanceTime(5000);
  expect(calls).toEqual(["listening"]);
});

test("a still scene shows its final frame and sends nothing", async () => {
  for (const playing of [false, true]) {
    if (playing) document.documentElement.dataset.reducedMotion = "true";
    const page = await renderPage(<Scene playing={playing} />);
    expect(outputText()).toBe("rest abcdefg");
    await advanceTime(5000);
    expect([outputText(), ...calls]).toEqual(["rest abcdefg"]);
    await page.unmount();
  }
});
