// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import { AttachmentsBlock } from "@/media";
import { createProximityTracker, ProximityContext } from "./proximity";
import { VirtualBlock } from "./virtual-block";

const stopPlaying = vi.hoisted(() => vi.fn());
vi.mock("@/ui/use-near-viewport", () => ({ useNearViewport: () => true }));
vi.mock("@/media/recordings/play-recording", () => ({ playRecording: () => stopPlaying }));
vi.mock("@/media/recordings/waveform", () => ({
  WAVEFORM_BARS: 1,
  decodeAudioWaveform: async () => ({ buffer: { duration: 9 }, peaks: [1] }),
}));

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("a voice message plays on while it is scrolled away, and is unmounted only when silent", async () => {
  vi.useFakeTimers();
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  let reportNear = (_isNear: boolean) => {};
  const proximity = {
    start: () => () => {},
    watch(_: Element, onChange: (isNear: boolean) => void) {
      reportNear = onChange;
      return () => {};
    },
  };
  const recording = { path: "/workspace/uploads/hello.ogg", name: "hello.ogg" };
  const root = createRoot(document.body);
  await act(async () =>
    root.render(
      <ProximityContext value={proximity}>
        <VirtualBlock>{() => <AttachmentsBlock images={[]} files={[recording]} />}</VirtualBlock>
      </ProximityContext>,
    ),
  );
  const button = () => document.querySelector("button");
  const scrollAway = () =>
    act(async () => {
      reportNear(false);
      await vi.advanceTimersByTimeAsync(5000);
    });
  await act(async () => button()?.click());
  await scrollAway();
  expect(stopPlaying).not.toHaveBeenCalled();

  await act(async () => button()?.click());
  expect(stopPlaying).toHaveBeenCalled();
  await scrollAway();
  expect(button()).toBeNull();
});

test("a block that replaces another one of the same height stays rendered", async () => {
  vi.useFakeTimers();
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  // Browsers report an element when its observation begins, and later only when its size changes.
  class ResizeObserver {
    readonly #report: () => void;
    constructor(report: () => void) {
      this.#report = report;
    }
    observe = () => setTimeout(this.#report);
    unobserve() {}
    disconnect() {}
  }
  vi.stubGlobal("ResizeObserver", ResizeObserver);
  const proximity = createProximityTracker();
  const content = document.createElement("div");
  const stop = proximity.start(document.body, content);
  const root = createRoot(content);
  for (const text of ["one", "two"]) {
    await act(async () =>
      root.render(
        <ProximityContext value={proximity}>
          <VirtualBlock key={text}>{() => text}</VirtualBlock>
        </ProximityContext>,
      ),
    );
    await act(() => vi.advanceTimersByTimeAsync(5000));
    expect(content.textContent).toBe(text);
  }
  stop();
});
