import { inheritShellPath } from "@shared/start/shell-path";
import { userEnvironment } from "@shared/start/user-environment";
import { TASK_VARIABLE } from "@shared/this-pc/worker-messages";

/**
 * On Windows, Python prints in the system's code page unless told otherwise. Umlauts then arrive garbled, and a script
 * that prints "✓" fails.
 */
const OUTPUT_IN_UTF8 = process.platform === "win32" ? { PYTHONIOENCODING: "utf-8" } : {};

/**
 * Linux desktops set this variable for each app that they launch, for example when a bot opens a letter with
 * `xdg-open`. Such an app is the user's: it can contain their unsaved work, so it must not end with the bot's programs.
 */
export const APP_VARIABLE = "GIO_LAUNCHED_DESKTOP_FILE";

/**
 * Returns the environment for a program: the user's own, plus the variable by which `endTask` finds the program. Omits
 * `APP_VARIABLE`, which Orvane has if the desktop launched it: `endTask` would take the program for an app of the user.
 */
export function programEnvironment(task: string): NodeJS.ProcessEnv {
  return { ...OUTPUT_IN_UTF8, ...userEnvironment(), [APP_VARIABLE]: undefined, [TASK_VARIABLE]: task };
}

let shellPath: Promise<void> | undefined;

/** Gives this worker the PATH of the user's shell, once. */
export function waitForShellPath(): Promise<void> {
  shellPath ??= inheritShellPath();
  return shellPath;
}
