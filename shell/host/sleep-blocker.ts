import { spawn } from "node:child_process";

/**
 * Runs a program that keeps the system awake for as long as it runs. Its standard input closes when the returned function
 * is called, and when this process dies. `ended` is called if the program ends before that.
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
  child.stdin.on("error", () => {}); // It has already ended.
  return () => {
    isReleased = true;
    child.stdin.end();
  };
}
