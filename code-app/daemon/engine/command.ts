import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { setTimeout as sleep } from "node:timers/promises";
import { stripVTControlCharacters } from "node:util";
import { userEnvironment } from "@shared/start/user-environment";

/** The maximum length of the beginning, and of the end, that are kept of a command's output. */
const MAX_OUTPUT = 100_000;
/** How long to read output after the command has exited, because a detached child process can keep the pipes open. */
const DRAIN_MS = 1000;

/**
 * A shell script that runs the command. File descriptor 3 closes when the daemon ends for any reason; the background
 * watcher then kills the command's process group.
 */
const WATCHED = '(read _ <&3; kill -KILL 0) >/dev/null 2>&1 & exec /bin/sh -c "$1" 3<&-';

/** The output of a command. If it is long, only its beginning and its end are kept. */
export class CommandOutput {
  start = "";
  #end = "";
  #isCut = false;
  #takenLength = 0;

  add(text: string): void {
    this.#end = (this.#end + text).slice(-MAX_OUTPUT - 1);
    if (this.start.length < MAX_OUTPUT) this.start += text;
    else if (!this.#isCut) {
      this.#isCut = true;
      this.start += "\n… The latest output is shown when the command ends.\n";
    }
  }

  /** Returns what was added to the beginning since the last call. */
  takeNewStart(): string {
    const added = this.start.slice(this.#takenLength);
    this.#takenLength = this.start.length;
    return added;
  }

  /** The end of the output. Undefined if the output is short enough that `start` holds all of it. */
  get end(): string | undefined {
    return this.#isCut ? lastLines(this.#end, MAX_OUTPUT) : undefined;
  }
}

/**
 * Returns the last lines of a text that is longer than `maxLength`, with an ellipsis before them. If the last line alone
 * is longer, returns its end.
 */
export function lastLines(text: string, maxLength: number): string {
  if (text.length <= maxLength) return text;
  const end = text.slice(2 - maxLength);
  const lines = end.slice(end.indexOf("\n") + 1);
  return `…\n${lines.trim() ? lines : end}`;
}

/**
 * Runs a shell command in the folder and returns its exit code. Its child processes are killed when it exits or the
 * signal aborts.
 */
export async function runCommand(
  command: string,
  cwd: string,
  signal: AbortSignal,
  output: CommandOutput,
): Promise<number> {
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
  for (const stream of [child.stdout, child.stderr]) {
    stream?.setEncoding("utf8").on("data", (text) => output.add(stripVTControlCharacters(text)));
  }
  const closed = new Promise((resolve) => child.once("close", resolve));
  const kill = () => killTree(child);
  signal.addEventListener("abort", kill);
  const [code] = await once(child, "exit").finally(() => signal.removeEventListener("abort", kill));
  kill();
  await Promise.race([closed, sleep(DRAIN_MS)]);
  signal.throwIfAborted();
  return code ?? 1;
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
