import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { CrashGuard } from "./crash-guard";

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test("a crashed page is reloaded, unless it crashes again within a minute", () => {
  const reload = vi.fn();
  const showCrashPage = vi.fn();
  const guard = new CrashGuard({ reload, showCrashPage });
  const crashPage = () => {
    guard.handleCrash();
    vi.advanceTimersByTime(500);
    return reload.mock.calls.length;
  };
  expect(crashPage()).toBe(1);
  guard.handleLoad();
  vi.advanceTimersByTime(59_000);
  expect(crashPage()).toBe(1);
  expect(showCrashPage).toHaveBeenCalledOnce();
  guard.handleLoad();
  vi.advanceTimersByTime(60_000);
  expect(crashPage()).toBe(2);
});
