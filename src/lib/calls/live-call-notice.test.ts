import { expect, test, vi } from "vitest";
import { liveCallNoticeOn, setLiveCallNotice } from "./live-call-notice";

test("starts the system notification once and ignores its failure", () => {
  const start = vi.fn(() => Promise.reject(new Error("no permission")));
  const stop = vi.fn(async () => {});
  vi.stubGlobal("Capacitor", { isNativePlatform: () => true, Plugins: { OrvaneLiveCall: { start, stop } } });
  setLiveCallNotice(true);
  setLiveCallNotice(true);
  expect(liveCallNoticeOn()).toBe(true);
  setLiveCallNotice(false);
  expect([start.mock.calls.length, stop.mock.calls.length, liveCallNoticeOn()]).toEqual([1, 1, false]);
  vi.unstubAllGlobals();
});
