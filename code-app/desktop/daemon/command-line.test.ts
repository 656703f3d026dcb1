import { cpSync, mkdtempSync, readFileSync, readlinkSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test, vi } from "vitest";
import { cliPaths, installCli } from "./command-line";

const home = mkdtempSync(join(tmpdir(), "code-command-"));
afterAll(() => {
  vi.unstubAllEnvs();
  rmSync(home, { recursive: true });
});

test.each([
  { platform: "darwin", read: (command: string) => readlinkSync(command) },
  { platform: "win32", read: (command: string) => /set "BUNDLED_CLI=(.+)"/.exec(readFileSync(command, "utf8"))?.[1] },
])("the command on $platform follows the install, unless that has no launcher", async ({ platform, read }) => {
  vi.stubEnv("HOME", home);
  for (const install of ["first", "moved"]) {
    cpSync(join(import.meta.dirname, "../../bin"), join(home, install, "bin"), { recursive: true });
    vi.stubEnv("ORVANE_IDE_RESOURCES_PATH", join(home, install));
    await installCli(platform);
  }
  const { installed, bundled } = cliPaths(platform);
  vi.stubEnv("ORVANE_IDE_RESOURCES_PATH", join(home, "empty"));
  await expect(installCli(platform)).rejects.toThrow("no command line");
  expect(read(installed)).toBe(bundled);
});
