import { existsSync } from "node:fs";
import type { Server, Socket } from "node:net";

/** The environment in which one computer's programs run while it is awake. */
export interface Machine {
  /**
   * Builds the arguments for `spawn` or a pty that run a program on this machine. `folder` is a path on the computer.
   * Neither `environment` nor `secrets` appear in the arguments, which every user of the host can read. Where both have
   * a variable, the secret wins.
   */
  launch(program: readonly string[], folder: string, environment: Environment, secrets?: Environment): Launch;
  /** Must be called for every started program. The program must be the leader of its own process group. */
  adopt(pid: number): void;
  /**
   * Calls `listener` once, just before the machine kills all programs because a limit is exceeded. Returns the function
   * that removes the listener.
   */
  onLimitExceeded(listener: (message: string) => void): () => void;
  /** Connects to a port of this machine; rejects if nothing is listening. */
  connect(port: number): Promise<Socket>;
  /** Resolves to a server that the machine's programs can connect to at 127.0.0.1. It closes with the machine. */
  listen(): Promise<Server>;
  /** Resolves when the machine and all its processes have ended, whether through `stop` or not. */
  readonly ended: Promise<void>;
  stop(): Promise<void>;
}

export type Environment = Readonly<Record<string, string>>;

interface Launch {
  readonly file: string;
  readonly args: string[];
  readonly cwd: string;
  readonly env: NodeJS.ProcessEnv;
}

/** The system's shell. All candidates accept a command after `-c`. */
export const SHELL =
  process.platform === "win32" ? "powershell.exe" : existsSync("/bin/bash") ? "/bin/bash" : "/bin/sh";
