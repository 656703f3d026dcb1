declare module "cross-spawn" {
  import type { ChildProcess, SpawnOptions } from "node:child_process";

  /** Like `spawn`, but on Windows also runs scripts such as `npm.cmd`, with their arguments escaped. */
  export default function spawn(command: string, args: readonly string[], options: SpawnOptions): ChildProcess;
}
