/** Gives agents the PATH of the user's shell. */
export { inheritShellPath as inheritLoginShellEnv } from "@shared/start/shell-path";
