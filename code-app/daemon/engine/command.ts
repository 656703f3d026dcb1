import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { setTimeout as sleep } from "node:timers/promises";
import { userEnvironment } from "@shared/start/user-environment";

const MAX_OUTPUT = 100_000;
/** How long to read output after the command has exited, because a detached child process can keep the pipes open. */
const DRAIN_MS = 1000;

/**
 * A shell script that runs the command. File descriptor 3 closes when the daemon ends for any reason; the background
 * watcher then kills the command's process group.
 */
const WATCHED = '(read _ <&3; kill -KILL 0) >/dev/null 2>&1 & exec /bin/sh -c "$1" 3<&-';

/** Runs a shell command in the folder. Its child processes are killed when it exits or the signal aborts. */
export async function runCommand(
  command: string,
  cwd: string,
  signal: AbortSignal,
  onOutput: (text: string) => void,
): Promise<{ readonly code: number; readonly output: string }> {
  signal.throwIfAborted();
  const env = userEnvironment();
  const child =
    process.platform === "win32"
      ? spawn(command, { cwd, env, shell: true, windowsHide: true, stdio: ["ignore", "pipe", "pipe"] })
      : spawn("/bin/sh", ["-c", WATCHED, "sh", command], {
          cwd,
          env,
          detached: true,
          stdio: ["ignore", "pipe", "pipe", "pipe"],
        });
  let output = "";
  for (const stream of [child.stdout, child.stderr]) {
    stream?.setEncoding("utf8").on("data", (text) => {
      if (output.length >= MAX_OUTPUT) return;
      output += text;
      onOutput(text);
    });
  }
  const closed = new Promise((resolve) => child.once("close", resolve));
  const kill = () => killTree(child);
  signal.addEventListener("abort", kill);
  const [code] = await once(child, "exit").finally(() => signal.removeEventListener("abort", kill));
  kill();
  await Promise.race([closed, sleep(DRAIN_MS)]);
  signal.throwIfAborted();
  return { code: code ?? 1, output };
}

function killTree({ pid, exitCode }: ChildProcess): void {
  if (pid === undefined) return;
  try {
    if (process.platform !== "win32") process.kill(-pid, "SIGKILL");
    else if (exitCode === null) spawn("taskkill", ["/pid", String(pid), "/t", "/f"], { windowsHide: true });
  } catch {
    // The process group has already ended.
  }
}
