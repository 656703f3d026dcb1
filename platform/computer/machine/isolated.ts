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
 * Starts a machine with a file tree, processes and ports of its own, in which the computer's folders stand at the top.
 * It ends with this process, however that ends: its first program reads from a pipe that only this process holds.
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
          // Without this, a program there could make the system's folders writable again.
          ...["setpriv", "--bounding-set=-sys_admin"],
          // Only what is inside carries the variables, so that `nsenter` is never taken for a part of the program: it
          // must outlive it, or nobody on this side would clear the ended program away.
          ...["env", "-i", ...Object.entries(variables).map(([name, value]) => `${name}=${value}`)],
          ...["sh", "-c", 'cd /workspace && cd -- "$0" && exec "$@"', inside, ...program],
        ],
        cwd: "/",
        env: { PATH: SYSTEM_PATH },
      };
    },
    adopt() {
      // Whatever runs inside ends with the first program there.
    },
    connect: ports.connect,
    async stop() {
      // Not `unshare` itself: it waits until everything inside has ended, and `ended` waits for it.
      if (first.exitCode === null && first.signalCode === null) signal(number, "SIGKILL");
      await ended;
    },
  };
}

/** The process number of the machine's first program, told once its file tree stands. */
function untilReady(first: ChildProcess): Promise<number> {
  return new Promise((resolve, reject) => {
    let problem = "";
    first.stderr?.on("data", (text) => {
      problem += text;
    });
    first.stdout?.on("data", (text) => resolve(Number(/^ready (\d+)/.exec(String(text))?.[1])));
    first.once("error", reject);
    first.once("close", () => reject(new Error(`The computer did not start. ${problem.trim()}`)));
  });
}
