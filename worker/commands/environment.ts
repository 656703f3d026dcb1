import { userEnvironment } from "@shared/start/user-environment";
import { TASK_VARIABLE } from "@shared/this-pc/worker-messages";

/** Returns the environment for a program: the user's own, plus the variable by which `endTask` finds the program. */
export function programEnvironment(task: string): NodeJS.ProcessEnv {
  return { ...userEnvironment(), [TASK_VARIABLE]: task };
}
