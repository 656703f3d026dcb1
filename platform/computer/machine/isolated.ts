import { type ChildProcess, spawn } from "node:child_process";
import { mkdirSync } from "node:fs";
import { dirname, join } from "node:path";
import { type Machine, SHELL } from "./machine";
import { openPorts } from "./ports";
import rootScript from "./root.sh?raw";
import { signal } from "./signal";

const NAMESPACES = ["--user", "--mount", "--uts", "--net", "--pid"];
const SYSTEM_PATH = "/usr/local/sbin:/usr/local/bin:/usr/sbin:/usr/bin:/sbin:/bin";

/**
 * Starts a sandbox with its own file tree, processes and network, with the computer's folders at the root. It ends with
 * this process even after a crash, because its init process reads from a pipe that only this process holds.
 */
export async function startIsolatedMachine(folder: string): Promise<Machine> {
  mkdirSync(join(folder, "root"), { recursive: true });
  const nodeFolder = dirname(dirname(process.execPath));
  const nodePath = nodeFolder.startsWith("/usr") ? dirname(process.execPath) : "/node/bin";
  const first = spawn(
    "unshare",
    [
      ...NAMESPACES,
      "--map-root-user",
      "--fork",
      "--kill-child",
      "sh",
      "-c",
      'eval "$SCRIPT"',
      "sh",
      folder,
      nodeFolder,
    ],
    { stdio: "pipe", detached: true, env: { PATH: SYSTEM_PATH, SCRIPT: rootScript } },
  );
  const ended = new Promise<void>((resolve) => first.once("close", resolve));
  const number = await untilReady(first);
  const enter = (namespaces: readonly string[]) => [
    ...["--preserve-credentials", "--target", String(number)],
    ...namespaces,
  ];
  const ports = openPorts(enter(["--user", "--net"]));
  ended.then(ports.close);

  return {
    ended,
    launch(program, inside, environment) {
      const variables = {
        PATH: `${nodePath}:${SYSTEM_PATH}`,
        HOME: "/home",
        USER: "root",
        SHELL,
        LANG: "C.UTF-8",
        ...environment,
      };
      return {
        file: "nsenter",
        args: [
          ...enter(NAMESPACES),
          // Without this, a sandboxed program could remount the system's folders as writable.
          ...["setpriv", "--bounding-set=-sys_admin"],
          // Set the variables only inside the sandbox, so that `endProgram` never mistakes `nsenter` for part of the
          // program. `nsenter` must outlive the program in order to reap it.
          ...["env", "-i", ...Object.entries(variables).map(([name, value]) => `${name}=${value}`)],
          ...["sh", "-c", 'cd /workspace && cd -- "$0" && exec "$@"', inside, ...program],
        ],
        cwd: "/",
        env: { PATH: SYSTEM_PATH },
      };
    },
    adopt() {
      // Nothing to track: every process in the sandbox dies with its init process.
    },
    connect: ports.connect,
    async stop() {
      // Kill the init process rather than `unshare`: `unshare` exits only after everything inside has, and `ended`
      // waits for that.
      if (first.exitCode === null && first.signalCode === null) signal(number, "SIGKILL");
      await ended;
    },
  };
}

/** Resolves with the pid of the sandbox's init process, which it prints once the file tree is mounted. */
function untilReady(first: ChildProcess): Promise<number> {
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
