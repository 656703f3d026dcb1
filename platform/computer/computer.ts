import type { Service } from "../platform";

/**
 * The computer of one thread: a folder with its own `/workspace`, `/tmp`, `/home` and `/opt`, in which real commands,
 * terminals and servers run. It sleeps when nobody needs it and comes back with the same id and files.
 */
export interface Computer {
  /** One host-name label that cannot be guessed. */
  readonly id: string;
  /** The user id of the one person whose sign-in reaches it. */
  readonly ownerId: string;
  readonly state: ComputerState;
  /** Wakes it, or joins a wake that is under way; resolved once it runs. */
  wake(): Promise<void>;
  /** Ends all that runs there; the files stay. */
  sleep(): Promise<void>;
  /**
   * Runs a shell command to its end. An abort ends the command with all its children. A computer that fell asleep by
   * itself is woken for it; one that was put to sleep refuses.
   */
  run(command: string, options?: RunOptions): Promise<RunResult>;
  readonly files: ComputerFiles;
}

export type ComputerState = "asleep" | "waking" | "running";

export interface RunOptions {
  /** As the computer sees it, or relative to `/workspace`, which it is when absent. */
  readonly folder?: string;
  readonly signal?: AbortSignal;
  /** Called with each piece of output, standard and error mixed as they come. */
  readonly onOutput?: (text: string) => void;
  /** Leaves the command running and answers as soon as it has started. */
  readonly inBackground?: boolean;
}

export interface RunResult {
  readonly exitCode: number | null;
  readonly output: string;
}

/**
 * Files by the paths that the computer itself uses: absolute below `/workspace`, `/tmp`, `/home` or `/opt`, or relative
 * to `/workspace`. A path that leaves these folders, by "..", as another absolute path or through a link, is refused.
 */
export interface ComputerFiles {
  read(path: string): Promise<Buffer>;
  write(path: string, bytes: Buffer | string): Promise<void>;
  list(path: string): Promise<ComputerFile[]>;
  remove(path: string): Promise<void>;
  rename(from: string, to: string): Promise<void>;
  makeFolder(path: string): Promise<void>;
  exists(path: string): Promise<boolean>;
}

export interface ComputerFile {
  readonly name: string;
  /** Relative to `/workspace` for what lies there, else absolute. */
  readonly path: string;
  readonly absolute: string;
  readonly type: "file" | "directory";
  readonly ignored: boolean;
}

/** All computers of this platform, and the service that serves `/v1/p/<id>/…` and the previews of their ports. */
export interface Computers extends Service {
  create(ownerId: string): Computer;
  byId(id: string): Computer | undefined;
  /** Ends it and deletes its files. */
  remove(id: string): Promise<void>;
}

/** Answers what comes to a running computer's agent runtime (port 8000) beside files, terminals and shells. */
export type RuntimeRoutes = (computer: Computer, path: string, request: Request) => Response | Promise<Response>;
