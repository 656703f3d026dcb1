import { expect, test } from "vitest";
import { findClaude } from "./find-claude";

const PACKAGE = "node_modules\\@anthropic-ai\\claude-code\\bin\\claude.exe";

test.each([
  { platform: "linux", env: { PATH: "/a::.:/b" }, installed: "/b/claude" },
  { platform: "darwin", env: {}, installed: "/home/.local/bin/claude" },
  { platform: "win32", env: { Path: "C:\\a;C:\\b" }, installed: `C:\\b\\${PACKAGE}` },
  { platform: "win32", env: { APPDATA: "C:\\data" }, installed: `C:\\data\\npm\\${PACKAGE}` },
])("finds $installed on $platform", ({ platform, env, installed }) => {
  const find = (exists: (file: string) => boolean) => findClaude({ platform, env, home: "/home", exists });
  expect(find((file) => file === installed)).toBe(installed);
  // A relative path could lead to a program in the design's folder.
  expect(find((file) => file === "claude")).toBeUndefined();
});
