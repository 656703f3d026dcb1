import { spawn } from "node:child_process";
import { randomUUID } from "node:crypto";
import { StringDecoder } from "node:string_decoder";
import { setTimeout as wait } from "node:timers/promises";
import type { Machine } from "../machine/machine";
import { endProgram, MARK } from "./end-program";
import { OutputLog } from "./output-log";

/** How long a program that has ended may still deliver output before it counts as read to the end. */
const LAST_OUTPUT_MS = 100;

/** A program that was started on a machine, without input. */
export interface Program {
  readonly id: string;
  readonly startedAt: number;
  /** Absent while it runs. The code is null when it was ended by force. */
  readonly end: { readonly at: number; readonly exitCode: number | null } | undefined;
  readonly output: OutputLog;
  /** Resolved when it has ended itself; what it left running goes on. */
  readonly ended: Promise<void>;
  /** Ends it with everything that it started. */
  stop(): Promise<void>;
}

export function startProgram(
  machine: Machine,
  command: readonly string[],
  folder: string,
  onOutput?: (text: string) => void,
): Program {
  const id = randomUUID();
  const { file, args, cwd, env } = machine.launch(command, folder, { [MARK]: id });
  const program = spawn(file, args, { cwd, env, stdio: ["ignore", "pipe", "pipe"], detached: true });
  if (program.pid) machine.adopt(program.pid);

  const output = new OutputLog();
  for (const stream of [program.stdout, program.stderr]) {
    const decoder = new StringDecoder("utf8");
    stream.on("data", (piece: Buffer) => {
      output.append(piece);
      onOutput?.(decoder.write(piece));
    });
  }

  let end: Program["end"];
  const ended = new Promise<void>((resolve) => {
    const finish = (exitCode: number | null) => {
      end ??= { at: Date.now(), exitCode };
      resolve();
    };
    program.once("close", finish);
    // Something left running may hold the output open for as long as it runs.
    program.once("exit", (exitCode) => wait(LAST_OUTPUT_MS).then(() => finish(exitCode)));
    program.once("error", (problem) => {
      output.append(Buffer.from(`${problem.message}\n`));
      finish(127);
    });
  });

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
        // One that is only just starting cannot be found yet.
        await Promise.race([ended, wait(20)]);
      }
    },
  };
}
