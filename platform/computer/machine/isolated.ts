import { type ChildProcess, spawn } from "node:child_process";
import { mkdirSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import { installCommands } from "../commands/install-commands";
import { MARK } from "../programs/end-program";
import { closingHandles } from "./close-handles";
import { LIMITS, watchLimits } from "./limits";
import { type Machine, SHELL } from "./machine";
import { openPorts } from "./ports";
import rootScript from "./root.sh?raw";
import { sendSignal } from "./signal";

const NAMESPACES = ["--user", "--mount", "--uts", "--ipc", "--net", "--pid"];
/**
 * Runs programs as a user other than root. The kernel therefore drops the capabilities of `nsenter` when it starts a
 * program.
 */
const USER = ["--map-user=1000", "--map-group=1000"];
/**
 * The maximum number of processes and threads. The kernel enforces it at all times, whereas `watchLimits` only checks
 * at intervals and does not count threads.
 */
const THREADS_MAX = 4096;
/** The size of each in-memory folder, such as `/dev/shm`. */
const SCRATCH_SIZE = "512m";
export const SYSTEM_PATH = "/usr/local/sbin:/usr/local/bin:/usr/sbin:/usr/bin:/sbin:/bin";

/**
 * Starts a sandbox with its own file tree, processes and network, with the computer's folders at the root. It ends with
 * this process even after a crash, because its init process reads from a pipe that only this process holds.
 */
export async function startIsolatedMachine(folder: string, limits = LIMITS): Promise<Machine> {
  mkdirSync(join(folder, "root"), { recursive: true });
  installCommands(folder);
  const nodeFolder = dirname(dirname(process.execPath));
  const nodePath = nodeFolder.startsWith("/usr") ? dirname(process.execPath) : "/node/bin";
  const first = spawn(
    "unshare",
    [
      ...NAMESPACES,
      ...USER,
      "--keep-caps",
      "--fork",
      "--kill-child",
      "sh",
      "-c",
      'eval "$SCRIPT"',
      "sh",
      folder,
      nodeFolder,
      String(THREADS_MAX),
      SCRATCH_SIZE,
    ],
    { stdio: "pipe", detached: true, env: { PATH: SYSTEM_PATH, SCRIPT: rootScript } },
  );
  const ended = new Promise<void>((resolve) => first.once("close", resolve));
  const number = await waitForInitPid(first);
  const nsenterArguments = (namespaces: readonly string[]) => [
    ...["--preserve-credentials", "--target", String(number)],
    ...namespaces,
  ];
  // Also enter the mount namespace: otherwise commands that see the host's /proc could reach the host's files through
  // the helper's root folder.
  const ports = openPorts(nsenterArguments(["--user", "--net", "--mount"]), join(nodePath, basename(process.execPath)));
  ended.then(ports.close);

  const limitListeners = new Set<(message: string) => void>();
  // Ignore write errors: the sandbox has ended, and its programs with it.
  first.stdin.on("error", () => {});
  const limitWatch = watchLimits({ initPid: number, temporaryFolder: join(folder, "tmp") }, limits, (message) => {
    for (const listener of limitListeners) listener(message);
    limitListeners.clear();
    first.stdin.write("kill\n");
  });
  ended.then(limitWatch.stop);

  return {
    ended,
    launch(program, inside, { [MARK]: mark = "", ...environment }, secrets = {}) {
      // Pass each variable under a neutral name and rename it inside the sandbox, so that it cannot affect the programs
      // outside.
      const carriers = Object.entries({ ...environment, ...secrets }).map(([name, value], index) => [
        `ORVANE_VARIABLE_${index}`,
        `${name}=${value}`,
      ]);
      const unpack = carriers.map(([carrier]) => `command export "$${carrier}"; unset ${carrier}; `).join("");
      const variables = {
        PATH: `${nodePath}:/commands:${SYSTEM_PATH}`,
        HOME: "/home",
        USER: "bot",
        SHELL,
        LANG: "C.UTF-8",
        [MARK]: mark,
      };
      const [file = "", ...closeHandles] = closingHandles(2);
      return {
        file,
        args: [
          ...[...closeHandles, "setpriv", "--no-new-privs", "nsenter", ...nsenterArguments(NAMESPACES)],
          ...["prlimit", `--nproc=${THREADS_MAX}`],
          // Set the mark only inside the sandbox. Otherwise, `endProgram` could take `nsenter` for part of it.
          // `nsenter` must outlive the program in order to reap it.
          ...["env", ...Object.entries(variables).map(([name, value]) => `${name}=${value}`)],
          ...["sh", "-c", `cd /workspace && cd -- "$0" && { ${unpack}exec "$@"; }`, inside, ...program],
        ],
        cwd: "/",
        env: { PATH: SYSTEM_PATH, ...Object.fromEntries(carriers) },
      };
    },
    adopt: limitWatch.addProgram,
    onLimitExceeded(listener) {
      limitListeners.add(listener);
      return () => limitListeners.delete(listener);
    },
    connect: ports.connect,
    listen: ports.listen,
    async stop() {
      // Kill the init process rather than `unshare`: `unshare` exits only after everything inside has, and `ended`
      // waits for that.
      if (first.exitCode === null && first.signalCode === null) sendSignal(number, "SIGKILL");
      await ended;
    },
  };
}

/** Resolves with the pid of the sandbox's init process, which it prints once the file tree is mounted. */
function waitForInitPid(first: ChildProcess): Promise<number> {
  return new Promise((resolve, reject) => {
    let error = "";
    first.stderr?.on("data", (text) => {
      error += text;
    });
    first.stdout?.on("data", (text) => resolve(Number(/^ready (\d+)/.exec(String(text))?.[1])));
    first.once("error", reject);
    first.once("close", () => reject(new Error(`The computer did not start. ${error.trim()}`)));
  });
}
