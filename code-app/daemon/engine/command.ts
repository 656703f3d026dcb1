import { type ChildProcess, execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { setTimeout as sleep } from "node:timers/promises";
import { promisify, stripVTControlCharacters } from "node:util";
import { ignored } from "@shared/errors/ignored";
import { endInput } from "@shared/start/end-input";
import { userEnvironment } from "@shared/start/user-environment";

/** The maximum length of the beginning, and of the end, that are kept of a command's output. */
const MAX_OUTPUT = 100_000;
/** How long to read output after the command has exited, because a detached child process can keep the pipes open. */
const DRAIN_MS = 1000;
/** How long a stopped command may clean up before it is killed. */
const GRACE_MS = 1000;
const POLL_MS = 20;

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
 * Returns the last lines of a text that is longer than `maxLength`, with an ellipsis before them. If the last line
 * alone is longer, returns its end.
 */
export function lastLines(text: string, maxLength: number): string {
  if (text.length <= maxLength) return text;
  const end = text.slice(2 - maxLength);
  const lines = end.slice(end.indexOf("\n") + 1);
  return `…\n${lines.trim() ? lines : end}`;
}

interface EndedCommand {
  readonly exitCode: number;
  /** Whether the command had left programs running, such as a server that it started with "&". */
  readonly hadOthers: boolean;
}

/** Runs a shell command in the folder. Its child processes are ended when it exits or the signal aborts. */
export async function runCommand(
  command: string,
  cwd: string,
  signal: AbortSignal,
  output: CommandOutput,
): Promise<EndedCommand> {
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
  endInput(child);
  for (const stream of [child.stdout, child.stderr]) {
    stream?.setEncoding("utf8").on("data", (text) => output.add(stripVTControlCharacters(text)));
  }
  const closed = new Promise((resolve) => child.once("close", resolve));
  let stopping = Promise.resolve();
  const stop = () => {
    stopping = stopTree(child);
  };
  signal.addEventListener("abort", stop);
  const [code] = await once(child, "exit").finally(() => signal.removeEventListener("abort", stop));
  await stopping;
  const hadOthers = await hasOtherProcesses(child);
  killTree(child);
  await Promise.race([closed, sleep(DRAIN_MS)]);
  signal.throwIfAborted();
  return { exitCode: code ?? 1, hadOthers };
}

/**
 * Whether programs that the command started still run after it has exited. Always false on Windows, where they are not
 * ended.
 */
async function hasOtherProcesses({ pid }: ChildProcess): Promise<boolean> {
  if (process.platform === "win32") return false;
  const { stdout } = await promisify(execFile)("pgrep", ["-g", String(pid)]).catch(
    ignored("without this program, the reply does not mention them", { stdout: "" }),
  );
  return stdout.trim().includes("\n");
}

/**
 * Ends a command's processes. First gives them time to clean up, because Git refuses to work if a lock file is left.
 */
async function stopTree(child: ChildProcess): Promise<void> {
  const deadline = Date.now() + GRACE_MS;
  let isRunning = process.platform !== "win32" && signalGroup(child, "SIGTERM");
  while (isRunning && Date.now() < deadline) {
    await sleep(POLL_MS);
    isRunning = signalGroup(child, 0);
  }
  killTree(child);
}

function killTree(child: ChildProcess): void {
  const { pid, exitCode } = child;
  if (process.platform !== "win32") signalGroup(child, "SIGKILL");
  else if (pid && exitCode === null) spawn("taskkill", ["/pid", String(pid), "/t", "/f"], { windowsHide: true });
}

/** Sends a signal to a command's process group. Returns whether the group still exists; signal 0 only checks that. */
function signalGroup({ pid }: ChildProcess, signal: NodeJS.Signals | 0): boolean {
  try {
    return pid !== undefined && process.kill(-pid, signal);
  } catch {
    return false;
  }
}
