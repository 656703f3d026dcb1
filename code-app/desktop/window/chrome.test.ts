import { expect, test } from "vitest";
import { resolveChromeMode } from "./chrome";

test.each([
  { platform: "darwin", override: undefined, isInstalled: true, mode: "native-mac" },
  { platform: "win32", override: undefined, isInstalled: true, mode: "system" },
  { platform: "linux", override: "native-mac", isInstalled: false, mode: "native-mac" },
  { platform: "darwin", override: "system", isInstalled: true, mode: "native-mac" },
  { platform: "linux", override: "unknown", isInstalled: false, mode: "system" },
])("$platform with the override $override (installed: $isInstalled) gets $mode", ({ mode, ...facts }) => {
  expect(resolveChromeMode(facts)).toBe(mode);
});
