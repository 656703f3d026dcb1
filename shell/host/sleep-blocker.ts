import { spawn } from "node:child_process";

/**
 * Runs a program that prevents the system from sleeping while it runs. It must exit when its standard input closes:
 * that happens when the returned function is called or this process dies. `ended` is called if it exits earlier.
 */
export function runSleepBlocker(program: string, parameters: readonly string[], ended: () => void): () => void {
  const child = spawn(program, parameters, { stdio: ["pipe", "ignore", "ignore"] });
  let isReleased = false;
  const end = () => {
    if (!isReleased) ended();
    isReleased = true;
  };
  child.once("error", end);
  child.once("exit", end);
  child.stdin.on("error", () => {}); // The program has already exited.
  return () => {
    isReleased = true;
    child.stdin.end();
  };
}
