import { userEnvironment } from "@shared/start/user-environment";
import { TASK_VARIABLE } from "@shared/this-pc/worker-messages";

/** Returns the user's own environment for a program, marked with its task, by which `endTask` finds it. */
export function programEnvironment(task: string): NodeJS.ProcessEnv {
  return { ...userEnvironment(), [TASK_VARIABLE]: task };
}
