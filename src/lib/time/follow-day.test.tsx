// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import { memo } from "../language/use-language";
import { dayLabel } from "./clock-time";
import { followDay } from "./follow-day";

const Label = memo(({ time }: { readonly time: number }) => dayLabel(time));

afterEach(() => vi.useRealTimers());

test("in an app that stays open overnight, yesterday's messages are no longer from today", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  vi.useFakeTimers({ now: new Date(2026, 2, 4, 23, 59), toFake: ["Date", "setInterval"] });
  const stop = followDay();
  const root = createRoot(document.body);
  await act(async () => root.render(<Label time={Date.now()} />));
  expect(document.body.textContent).toBe("Today");
  await act(async () => void vi.advanceTimersByTime(120_000));
  expect(document.body.textContent).toBe("Yesterday");
  stop();
  await act(async () => root.unmount());
});
