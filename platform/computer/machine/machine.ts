import { existsSync } from "node:fs";
import type { Socket } from "node:net";

/** Where the programs of one computer run while it is awake. */
export interface Machine {
  /** How to start a program there, for `spawn` or for a terminal. The folder is named as the computer sees it. */
  launch(program: readonly string[], folder: string, environment: Environment): Launch;
  /** Must be told of every started program, which leads a process group of its own. */
  adopt(processNumber: number): void;
  /** A connection to a port that a program there listens on; rejects when none does. */
  connect(port: number): Promise<Socket>;
  /** Resolved when it has ended, by `stop` or by itself, with everything that ran there. */
  readonly ended: Promise<void>;
  stop(): Promise<void>;
}

export type Environment = Readonly<Record<string, string>>;

export interface Launch {
  readonly file: string;
  readonly args: string[];
  readonly cwd: string;
  readonly env: NodeJS.ProcessEnv;
}

/** The shell of this system; each of them takes a command after `-c`. */
export const SHELL =
  process.platform === "win32" ? "powershell.exe" : existsSync("/bin/bash") ? "/bin/bash" : "/bin/sh";
