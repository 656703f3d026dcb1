import type { Service } from "../platform";
import type { Environment } from "./machine/machine";

/**
 * The computer of one thread: a folder with its own `/workspace`, `/tmp`, `/home` and `/opt`, in which real commands,
 * terminals and servers run. It sleeps when idle and wakes with the same id and files.
 */
export interface Computer {
  /** The computer's id. It is unguessable, and valid as a host-name label. */
  readonly id: string;
  /** The only user who may access the computer. */
  readonly ownerId: string;
  /**
   * The project whose tokens may access the computer. If undefined, tokens that are limited to a project have no
   * access.
   */
  readonly projectId?: string | undefined;
  readonly state: ComputerState;
  /** Wakes the computer, or joins a wake in progress; resolves once it is running. */
  wake(): Promise<void>;
  /** Kills everything that runs on the computer; its files are preserved. */
  sleep(): Promise<void>;
  /**
   * Runs a shell command to completion. An abort kills the command and all its children. A computer that idled out is
   * woken first; if it was put to sleep explicitly, the call rejects.
   */
  run(command: string, options?: RunOptions): Promise<RunResult>;
  readonly files: ComputerFiles;
}

export type ComputerState = "asleep" | "waking" | "running";

export interface RunOptions {
  /** The working directory: a path on the computer, absolute or relative to `/workspace` (the default). */
  readonly folder?: string;
  readonly signal?: AbortSignal;
  /** Variables for this command, besides those that every program gets. */
  readonly environment?: Environment;
  /** Called with each chunk of stdout and stderr, interleaved. */
  readonly onOutput?: OnOutput;
  /** Leaves the command running and resolves as soon as it has started. */
  readonly inBackground?: boolean;
  /** Called when a background command has ended, because `run` does not wait for it. */
  readonly onEnd?: (exitCode: number | null) => void;
}

export type OnOutput = (text: string, stream: "stdout" | "stderr") => void;

export interface RunResult {
  readonly exitCode: number | null;
  readonly output: string;
}

/**
 * File access by the computer's own paths: absolute below `/workspace`, `/tmp`, `/home` or `/opt`, or relative to
 * `/workspace`. A path that escapes these folders (through "..", another absolute path or a symlink) is rejected.
 */
export interface ComputerFiles {
  read(path: string): Promise<Buffer>;
  write(path: string, bytes: Buffer | string): Promise<void>;
  list(path: string): Promise<ComputerFile[]>;
  /** Lists the regular files and folders in a folder, without symbolic links. */
  inspect(path: string): Promise<FileStatus[]>;
  remove(path: string): Promise<void>;
  rename(from: string, to: string): Promise<void>;
  makeFolder(path: string): Promise<void>;
  exists(path: string): Promise<boolean>;
}

export interface ComputerFile {
  readonly name: string;
  /** Relative to `/workspace` for files inside it, otherwise absolute. */
  readonly path: string;
  readonly absolute: string;
  readonly type: "file" | "directory";
  readonly ignored: boolean;
  /** The size in bytes; undefined for a folder. */
  readonly size?: number;
  /** The modification time in milliseconds since the epoch; undefined for a folder. */
  readonly modified?: number;
}

export interface FileStatus {
  readonly name: string;
  readonly isFolder: boolean;
  readonly isExecutable: boolean;
  readonly size: number;
  /** A string that changes whenever the file changes. */
  readonly stamp: string;
}

/** Callbacks for the services that synchronise a bot's data with its computers. */
export interface ComputerHooks {
  /** Returns the secrets to pass to a program as environment variables. Called for each program that starts. */
  secrets(computer: Computer): Environment;
  /** Awaited before a client reads or lists the agent's folder, `.zendrel`. */
  beforeAgentFilesRead(computer: Computer): Promise<void>;
  /** Called after a client has changed a file, and for all input and output of a terminal. */
  onUserActivity(computer: Computer): void;
}

/** All computers of this platform, and the service that serves `/v1/p/<id>/…` and the previews of their ports. */
export interface Computers extends Service {
  create(ownerId: string, projectId?: string): Computer;
  byId(id: string): Computer | undefined;
  /** Stops the computer and deletes its files. */
  remove(id: string): Promise<void>;
}

/** Handles the requests to a computer's agent runtime (port 8000) that are not about files, terminals or shells. */
export type RuntimeRoutes = (computer: Computer, path: string, request: Request) => Response | Promise<Response>;
