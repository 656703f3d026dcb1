import type { ChildProcess } from "node:child_process";
import { randomUUID } from "node:crypto";
import { stripVTControlCharacters } from "node:util";
import { ignored } from "@shared/errors/ignored";
import { endInput } from "@shared/start/end-input";
import spawn from "cross-spawn";
import { ToolError } from "../tools/tool";
import { programEnvironment } from "./environment";
import { type EndedProcesses, endTask, registerProcess } from "./process-table";
import { RecentOutput } from "./recent-output";
import { releaseChunks } from "./release-chunks";

/**
 * A program and its arguments. The name is resolved as by the user's shell; the working folder has already been
 * checked.
 */
export interface CommandLine {
  readonly command: string;
  readonly args: readonly string[];
  readonly cwd: string;
}

const LOOPBACK_ADDRESS = /https?:\/\/(?:localhost|127\.0\.0\.1|0\.0\.0\.0|\[::1?\])(?::\d+)?[^\s"'<>)\]]*/g;
/** How long to wait for output after the program has exited, because a child process may keep the pipes open. */
const LAST_OUTPUT_MS = 250;

/** A program that was started for a thread. Only the last part of its output is kept. */
export class Command {
  readonly id = randomUUID().slice(0, 8);
  readonly thread: string;
  /**
   * The program's task name, which ends in `/threads/<thread>/<run>/<program>`. The name is hierarchical, so that
   * `endTask` can end one program, all programs of a run, or all of a thread.
   */
  readonly task: string;
  readonly line: CommandLine;
  readonly output: RecentOutput;
  readonly errors: RecentOutput;
  /** Resolves with the exit code, or null if a signal ended the program. Rejects if it could not start. */
  readonly ended: Promise<number | null>;
  isRunning = true;
  exitCode: number | null = null;
  readonly #child: ChildProcess;
  readonly #addresses = new Set<string>();
  readonly #listeners = new Set<() => void>();
  #searched = 0;

  /** `joinsOutput` combines standard output and standard error in the order of arrival. */
  constructor(line: CommandLine, options: { thread: string; task: string; limit: number; joinsOutput: boolean }) {
    this.line = line;
    this.thread = options.thread;
    this.output = new RecentOutput(options.limit);
    this.errors = options.joinsOutput ? this.output : new RecentOutput(options.limit);
    this.task = `${options.task}/${this.id}`;
    const cmdArguments = process.platform === "win32" ? argumentsForCmd(line) : undefined;
    this.#child = spawn(line.command, cmdArguments ?? line.args, {
      cwd: line.cwd,
      env: programEnvironment(this.task),
      stdio: ["ignore", "pipe", "pipe"],
      // Use a separate process group, so that Ctrl+C in the app's terminal does not end the program.
      detached: process.platform !== "win32",
      windowsHide: true,
      windowsVerbatimArguments: cmdArguments !== undefined,
    });
    endInput(this.#child);
    registerProcess(this.task, this.#child.pid);
    this.#child.stdout?.on("data", (chunk: Buffer) => this.#write(this.output, chunk));
    this.#child.stderr?.on("data", (chunk: Buffer) => this.#write(this.errors, chunk));
    this.ended = this.#watch();
    this.ended.catch(ignored("the caller awaits `ended` too"));
  }

  /** Calls the listener on new output and at the end. Returns the function that removes it. */
  onChange(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** Returns the local URLs that the program has printed, such as that of a development server. */
  addresses(): string[] {
    const { text, next } = this.output.read(this.#searched);
    const found = stripVTControlCharacters(text).match(LOOPBACK_ADDRESS) ?? [];
    for (const address of found) this.#addresses.add(address.replace(/(?<![.,;:])[.,;:]+$/, ""));
    // Search the last line again, because it may contain an incomplete URL.
    this.#searched = Math.max(this.#searched, next - Buffer.byteLength(text.slice(text.lastIndexOf("\n") + 1)));
    return [...this.#addresses];
  }

  /** Ends the program and all processes that it started, including detached ones. */
  async end(): Promise<EndedProcesses> {
    return endTask(this.task, this.pids);
  }

  /** The process id of the program; empty if it is not running. */
  get pids(): readonly number[] {
    const { pid, exitCode, signalCode } = this.#child;
    return pid && exitCode === null && signalCode === null ? [pid] : [];
  }

  #write(output: RecentOutput, chunk: Buffer): void {
    output.append(chunk);
    releaseChunks(chunk.length);
    this.#notify();
  }

  #notify(): void {
    for (const listener of this.#listeners) listener();
  }

  #watch(): Promise<number | null> {
    const finish = () => {
      this.isRunning = false;
      this.#notify();
    };
    return new Promise<number | null>((resolve, reject) => {
      this.#child.once("error", (error: NodeJS.ErrnoException) => {
        const { command } = this.line;
        const isMissing = error.code === "ENOENT";
        const message = isMissing ? `"${command}" is not installed on this computer` : `${command}: ${error.message}`;
        reject(new ToolError(isMissing ? "NOT_FOUND" : "FAILED", message));
      });
      this.#child.once("close", resolve);
      this.#child.once("exit", (code) => setTimeout(resolve, LAST_OUTPUT_MS, code).unref());
    }).then(
      (code) => {
        this.exitCode = code;
        finish();
        return code;
      },
      (error) => {
        finish();
        throw error;
      },
    );
  }
}

/**
 * Returns the verbatim arguments for a command line of the Windows shell, or undefined for other programs. Node.js
 * would escape each quote as `\"`, which `cmd` does not understand, so that it would find no path with spaces. The line
 * also selects UTF-8, because umlauts in file names would otherwise be lost in the output.
 */
export function argumentsForCmd({ command, args }: Pick<CommandLine, "command" | "args">): string[] | undefined {
  const [option = "", line] = args.slice(-2);
  if (!/(?:^|[\\/])cmd(?:\.exe)?$/i.test(command) || !/^\/c$/i.test(option) || line === undefined) return undefined;
  return [...args.slice(0, -2), "/s", "/c", `"chcp 65001 >nul & ${line}"`];
}
