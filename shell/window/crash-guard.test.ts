import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { CrashGuard } from "./crash-guard";

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test("a crashed page is reloaded, unless it crashes again within a minute", () => {
  const reload = vi.fn();
  const showCrashPage = vi.fn();
  const guard = new CrashGuard({ reload, showCrashPage });
  const crash = () => {
    guard.crashed();
    vi.advanceTimersByTime(500);
    return reload.mock.calls.length;
  };
  expect(crash()).toBe(1);
  guard.loaded();
  vi.advanceTimersByTime(59_000);
  expect(crash()).toBe(1);
  expect(showCrashPage).toHaveBeenCalledOnce();
  guard.loaded();
  vi.advanceTimersByTime(60_000);
  expect(crash()).toBe(2);
});
