import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ZoravarCapabilities } from "./capabilities";

beforeEach(() => vi.resetModules());
afterEach(() => vi.unstubAllGlobals());

test("a pushed report wins over an older response that arrives late", async () => {
  const { capabilitiesFromPlatform } = await import("./capabilities");
  const { watchCapabilities } = await import("./capability-report");
  let respond = (_report: unknown) => {};
  let push = (_report: unknown) => {};
  vi.stubGlobal("vyr", {
    platform: "win32",
    getCapabilities: () => new Promise((resolve) => (respond = resolve)),
    onCapabilitiesChanged: (changed: typeof push) => {
      push = changed;
      return () => {};
    },
  });
  const windows = capabilitiesFromPlatform();
  const seen: ZoravarCapabilities[] = [];
  watchCapabilities((capabilities) => seen.push(capabilities));
  push({ ...windows, windowChrome: "native" });
  respond(windows);
  await new Promise((resolve) => setTimeout(resolve));
  expect(seen.map(({ windowChrome }) => windowChrome)).toEqual(["native"]);
});

test("a failed request yields the defaults, and an invalid field falls back to its default", async () => {
  const { DEFAULT_CAPABILITIES, readCapabilities } = await import("./capabilities");
  const { watchCapabilities } = await import("./capability-report");
  vi.stubGlobal("vyr", { platform: "darwin", getCapabilities: () => Promise.reject(new Error("gone")) });
  const changed = vi.fn();
  watchCapabilities(changed);
  await vi.waitFor(() => expect(changed).toHaveBeenCalledWith(DEFAULT_CAPABILITIES));
  const report = { windowChrome: "mac-inset", dictation: { available: "yes" } };
  expect(readCapabilities(report)).toEqual({ ...DEFAULT_CAPABILITIES, windowChrome: "mac-inset" });
});
