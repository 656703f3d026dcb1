import { inheritShellPath } from "@shared/start/shell-path";
import { userEnvironment } from "@shared/start/user-environment";
import { TASK_VARIABLE } from "@shared/this-pc/worker-messages";

/** Returns the environment for a program: the user's own, plus the variable by which `endTask` finds the program. */
export function programEnvironment(task: string): NodeJS.ProcessEnv {
  return { ...userEnvironment(), [TASK_VARIABLE]: task };
}

let shellPath: Promise<void> | undefined;

/** Gives this worker the PATH of the user's shell, once. */
export function waitForShellPath(): Promise<void> {
  shellPath ??= inheritShellPath();
  return shellPath;
}
