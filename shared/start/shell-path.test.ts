import { chmodSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { inheritShellPath } from "./shell-path";

afterEach(() => {
  vi.unstubAllEnvs();
  vi.useRealTimers();
});

const WAIT = "exec sleep 60";

test.each([
  { from: "a launcher", own: "/usr/bin:/bin", expected: "/nvm/bin:/usr/bin:/bin" },
  { from: "a terminal", term: "xterm", own: "/project/bin:/bin", expected: "/project/bin:/bin:/nvm/bin" },
  { from: "a script", own: "/tools:/bin", interactive: "echo PATH=/nvm/bin:/bin", expected: "/tools:/bin:/nvm/bin" },
  { from: "a launcher, with a shell that needs a terminal", interactive: "exit 1", expected: "/brew/bin:/bin" },
  { from: "a launcher, with a shell that waits for a terminal", interactive: WAIT, expected: "/brew/bin:/bin" },
  { from: "a launcher, with a shell that fails", interactive: "exit 1", login: "exit 1", expected: "/bin" },
])(
  "an app started from $from finds the tools of the user's shell",
  async ({ own = "/bin", term, expected, ...shells }) => {
    const { interactive = "echo PATH=/nvm/bin:$PATH", login = "echo PATH=/brew/bin:$PATH" } = shells;
    const folder = mkdtempSync(join(tmpdir(), "shell-path-"));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const shell = join(folder, "shell");
    writeFileSync(shell, `#!/bin/sh\ncase $1 in -ilc) ${interactive};; *) ${login};; esac\n`);
    chmodSync(shell, 0o700);
    vi.stubEnv("SHELL", shell);
    vi.stubEnv("PATH", own);
    vi.stubEnv("TERM", term);
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    const inherited = inheritShellPath();
    if (interactive === WAIT) vi.runOnlyPendingTimers();
    await inherited;
    expect(process.env.PATH).toBe(expected);
  },
);
