import type { ChildProcess } from "node:child_process";
import { Socket } from "node:net";

/**
 * Prevents a program without standard input from waiting for input on its standard error. On Linux and macOS, Node.js
 * connects stderr with a two-way socket. Vim, which Git may start for a commit message, would wait there for keys
 * forever.
 */
export function endInput({ stderr }: ChildProcess): void {
  // On Windows, this would also end the program's output.
  if (process.platform !== "win32" && stderr instanceof Socket) stderr.end();
}
