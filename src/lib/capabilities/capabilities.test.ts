import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ZoravarCapabilities } from "./capabilities";

beforeEach(() => vi.resetModules());
afterEach(() => vi.unstubAllGlobals());

test("a report that the window sends wins over an older answer that comes late", async () => {
  const { capabilitiesFromPlatform } = await import("./capabilities");
  const { watchCapabilities } = await import("./capability-report");
  let answer = (_report: unknown) => {};
  let push = (_report: unknown) => {};
  vi.stubGlobal("vyr", {
    platform: "win32",
    getCapabilities: () => new Promise((resolve) => (answer = resolve)),
    onCapabilitiesChanged: (changed: typeof push) => {
      push = changed;
      return () => {};
    },
  });
  const windows = capabilitiesFromPlatform();
  const seen: ZoravarCapabilities[] = [];
  watchCapabilities((capabilities) => seen.push(capabilities));
  push({ ...windows, windowChrome: "native" });
  answer(windows);
  await vi.waitFor(() => expect(seen).toHaveLength(2));
  expect(seen.map(({ windowChrome }) => windowChrome)).toEqual(["native", "native"]);
});

test("a window that fails to report offers nothing, and one that words a part differently loses that part", async () => {
  const { DEFAULT_CAPABILITIES, readCapabilities } = await import("./capabilities");
  const { watchCapabilities } = await import("./capability-report");
  vi.stubGlobal("vyr", { platform: "darwin", getCapabilities: () => Promise.reject(new Error("gone")) });
  const changed = vi.fn();
  watchCapabilities(changed);
  await vi.waitFor(() => expect(changed).toHaveBeenCalledWith(DEFAULT_CAPABILITIES));
  const report = { windowChrome: "mac-inset", dictation: { available: "yes" } };
  expect(readCapabilities(report)).toEqual({ ...DEFAULT_CAPABILITIES, windowChrome: "mac-inset" });
});
