import { spawn } from "node:child_process";
import { randomUUID } from "node:crypto";
import { StringDecoder } from "node:string_decoder";
import { setTimeout as wait } from "node:timers/promises";
import { endInput } from "@shared/start/end-input";
import type { OnOutput } from "../computer";
import type { Environment, Machine } from "../machine/machine";
import { endProgram, MARK } from "./end-program";
import { OutputLog } from "./output-log";

/** How long to wait for remaining output after a program has exited. */
const LAST_OUTPUT_MS = 100;

/** A program started on a machine, with no stdin. */
export interface Program {
  readonly id: string;
  readonly startedAt: number;
  /** When and how the program ended; undefined while it runs. The exit code is null if the program was killed. */
  readonly end: { readonly at: number; readonly exitCode: number | null } | undefined;
  readonly output: OutputLog;
  /** Resolves when the program itself has exited; its background children may still run. */
  readonly ended: Promise<void>;
  /** Kills the program and all its descendants. */
  stop(): Promise<void>;
}

export function startProgram(
  machine: Machine,
  command: readonly string[],
  folder: string,
  onOutput?: OnOutput,
  environment: Environment = {},
): Program {
  const id = randomUUID();
  const { file, args, cwd, env } = machine.launch(command, folder, { ...environment, [MARK]: id });
  const program = spawn(file, args, { cwd, env, stdio: ["ignore", "pipe", "pipe"], detached: true });
  endInput(program);
  if (program.pid) machine.adopt(program.pid);

  const output = new OutputLog();
  for (const stream of ["stdout", "stderr"] as const) {
    const decoder = new StringDecoder("utf8");
    program[stream].on("data", (piece: Buffer) => {
      output.append(piece);
      onOutput?.(decoder.write(piece), stream);
    });
  }

  let end: Program["end"];
  const ended = new Promise<void>((resolve) => {
    const finish = (exitCode: number | null) => {
      end ??= { at: Date.now(), exitCode };
      resolve();
    };
    program.once("close", finish);
    // A background child may hold the pipes open indefinitely, so do not rely on "close" alone.
    program.once("exit", (exitCode) => wait(LAST_OUTPUT_MS).then(() => finish(exitCode)));
    program.once("error", (error) => {
      output.append(Buffer.from(`${error.message}\n`));
      finish(127);
    });
  });

  const stopListening = machine.onLimitExceeded((message) => {
    output.append(Buffer.from(`\n${message}\n`));
    onOutput?.(`\n${message}\n`, "stderr");
  });
  ended.then(stopListening);

  return {
    id,
    startedAt: Date.now(),
    get end() {
      return end;
    },
    output,
    ended,
    async stop() {
      while (program.pid) {
        await endProgram(program.pid, id);
        if (end) return;
        // A process that is still starting cannot be found yet, so retry.
        await Promise.race([ended, wait(20)]);
      }
    },
  };
}
