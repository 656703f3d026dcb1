import { spawn } from "node:child_process";
import { delimiter } from "node:path";
import { userEnvironment } from "./user-environment";

const TIMEOUT_MS = 5000;

/**
 * Gives this process, and the programs that it starts, the PATH of the user's shell. An app that was started from a
 * launcher has a shorter one. Does nothing on Windows, where both are the same.
 */
export async function inheritShellPath(): Promise<void> {
  if (process.platform === "win32") return;
  // Version managers, such as nvm, extend PATH only in interactive shells. Some of these fail or wait without a
  // terminal.
  const found = (await readShellPath("-ilc")) ?? (await readShellPath("-lc"));
  if (!found) return;
  const own = process.env.PATH?.split(delimiter) ?? [];
  const ofShell = found.split(delimiter);
  // If the app was started from a terminal (which sets TERM) or by a script, its own PATH may select a project's tools,
  // so it takes precedence.
  const isChosen = process.env.TERM || own.some((folder) => !ofShell.includes(folder));
  process.env.PATH = [...new Set(isChosen ? [...own, ...ofShell] : ofShell)].join(delimiter);
}

/** Resolves to undefined if the shell fails or takes too long. */
function readShellPath(options: string): Promise<string | undefined> {
  const shell = spawn(process.env.SHELL || "/bin/sh", [options, "env"], {
    // Omits the variable that marks a worker's processes: they end with the worker, but an SSH agent that the shell
    // starts must not.
    env: userEnvironment(),
    stdio: ["ignore", "pipe", "ignore"],
    detached: true, // An interactive shell would take over the terminal from which the app was started.
  });
  let output = "";
  shell.stdout.setEncoding("utf8").on("data", (piece) => {
    output += piece;
  });
  return new Promise((resolve) => {
    const finish = () => {
      clearTimeout(timer);
      shell.kill("SIGKILL");
      shell.stdout.destroy(); // A program that the shell has left running may keep it open.
      resolve(/^PATH=(.+)$/m.exec(output)?.[1]);
    };
    const timer = setTimeout(finish, TIMEOUT_MS);
    shell.once("close", finish).once("error", finish);
  });
}
