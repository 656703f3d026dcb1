import { basename } from "node:path";
import { runInNewContext } from "node:vm";
import { ignored } from "@shared/errors/ignored";
import { PROCESS_TOOLS } from "@shared/this-pc/process-tools";
import { TUNNEL_METHODS } from "@shared/this-pc/tunnel-methods";
import { withoutSecrets } from "@shared/values/without-secrets";
import { z } from "zod";
import { isFolder } from "../files/is-folder";
import { parseArguments } from "../tools/arguments";
import { type ToolCall, type ToolContext, ToolError, type ToolSet } from "../tools/tool";
import { Command, type CommandLine } from "./command";
import { waitForShellPath } from "./environment";
import { type EndedProcesses, endTask } from "./process-table";

/** How long a call may wait for output. The platform ends a call after 30 seconds. */
const MAX_WAIT_MS = 25_000;
const EXEC_OUTPUT = 256 * 1024;
const PROCESS_OUTPUT = 1024 * 1024;
/** How many ended programs to keep, so that their last output can still be read. */
const MAX_ENDED = 12;
const PATTERN_TIMEOUT_MS = 250;
/** The minimum interval between two checks of new output. */
const CHECK_MS = 50;
const MAX_TARGET = 200;

export interface CommandTools extends ToolSet {
  /** Ends all programs of a task and its subtasks. See `Command.task` for the names. */
  readonly endAll: (task: string) => Promise<EndedProcesses>;
}

/** Runs programs for threads: `shell.exec` for short ones, and `process_*` for long-running ones. */
export function createCommandTools(
  context: Pick<ToolContext, "resolveAllowedPath">,
  taskOf: (thread: string) => string,
): CommandTools {
  const background = new Map<string, Command>();
  /** The running programs that `shell.exec` started. */
  const short = new Set<Command>();

  async function checkFolder(line: CommandLine, { thread }: ToolCall): Promise<CommandLine> {
    const cwd = await context.resolveAllowedPath(line.cwd, thread);
    if (!(await isFolder(cwd))) throw new ToolError("NOT_FOUND", `folder not found: ${cwd}`);
    await waitForShellPath();
    return { ...line, cwd };
  }

  function findCommand(id: string, { thread }: ToolCall): Command {
    const command = background.get(id);
    if (command?.thread === thread) return command;
    const reason = `no process ${id} runs in this thread (programs end when Orvane is closed)`;
    throw new ToolError("NOT_FOUND", `${reason}. process_list shows this thread's processes`);
  }

  function forgetEnded(): void {
    const ended = [...background.values()].filter(({ isRunning }) => !isRunning);
    for (const { id } of ended.slice(0, Math.max(0, ended.length - MAX_ENDED))) background.delete(id);
  }

  return {
    tools: {
      "shell.exec": {
        label: (args) => `Running ${describe(args)}`,
        target: describe,
        async run(args, call) {
          const line = await checkFolder(parseArguments(TUNNEL_METHODS["shell.exec"], args), call);
          const options = { thread: call.thread, task: taskOf(call.thread), limit: EXEC_OUTPUT, joinsOutput: false };
          call.signal.throwIfAborted();
          const command = new Command(line, options);
          short.add(command);
          let timedOut = false;
          const timer = setTimeout(() => {
            timedOut = true;
            command.end();
          }, MAX_WAIT_MS);
          const cancel = () => void command.end();
          call.signal.addEventListener("abort", cancel);
          try {
            const exitCode = await command.ended;
            call.signal.throwIfAborted();
            const { output, errors } = command;
            const truncated = output.start > 0 || errors.start > 0;
            return { stdout: output.read().text, stderr: errors.read().text, exitCode, timedOut, truncated };
          } finally {
            clearTimeout(timer);
            call.signal.removeEventListener("abort", cancel);
            short.delete(command);
          }
        },
      },
      process_start: {
        label: (args) => `Starting ${describe(args)}`,
        target: describe,
        async run(args, call) {
          const line = await checkFolder(parseArguments(PROCESS_TOOLS.process_start, args), call);
          const options = { thread: call.thread, task: taskOf(call.thread), limit: PROCESS_OUTPUT, joinsOutput: true };
          call.signal.throwIfAborted();
          const command = new Command(line, options);
          // If the program could not start, this rejects with the reason.
          if (command.pids.length === 0) await command.ended;
          background.set(command.id, command);
          forgetEnded();
          return { id: command.id };
        },
      },
      process_output: {
        label: () => "Reading a program's output",
        isReadOnly: true,
        async run(args, call) {
          const { id, since = 0, until, waitMs } = parseArguments(PROCESS_TOOLS.process_output, args);
          const command = findCommand(id, call);
          const matches = until === undefined ? undefined : createMatcher(until);
          const isComplete = () => {
            const { text } = command.output.read(since);
            return !command.isRunning || (matches ? matches(text) : text !== "");
          };
          const limit = Math.min(waitMs ?? (matches ? MAX_WAIT_MS : 0), MAX_WAIT_MS);
          if (limit > 0) await waitFor(isComplete, { limit, command, signal: call.signal });
          const { text, next } = command.output.read(since);
          return { ...describeState(command), output: text, next, urls: command.addresses() };
        },
      },
      process_stop: {
        label: (args) => `Stopping ${background.get(String(args.id))?.line.command ?? "a program"}`,
        async run(args, call) {
          const command = findCommand(parseArguments(PROCESS_TOOLS.process_stop, args).id, call);
          const { survivors } = await command.end();
          if (survivors.length > 0) throw new ToolError("FAILED", `still running: ${survivors.join(", ")}`, "unknown");
          await command.ended.catch(ignored("the command never started"));
          return describeState(command);
        },
      },
      process_list: {
        label: () => "Listing programs",
        isReadOnly: true,
        async run(_args, { thread }) {
          const own = [...background.values()].filter((command) => command.thread === thread);
          const processes = own.map((command) => ({
            ...describeState(command),
            command: [command.line.command, ...command.line.args].join(" "),
            cwd: command.line.cwd,
          }));
          return { processes };
        },
      },
    },
    endAll(task) {
      const started = [...background.values(), ...short].filter((command) => command.task.startsWith(`${task}/`));
      return endTask(
        task,
        started.flatMap(({ pids }) => pids),
      );
    },
    forgetThread(thread) {
      for (const { id, thread: owner } of background.values()) if (owner === thread) background.delete(id);
    },
  };
}

const commandLine = z.object({ command: z.string().catch(""), args: z.array(z.string()).catch([]) });

function describe(args: unknown): string {
  const line = commandLine.parse(args);
  const text = [basename(line.command), ...line.args].join(" ").replace(/\s+/g, " ");
  return withoutSecrets(text).slice(0, MAX_TARGET);
}

function describeState({ id, isRunning, exitCode }: Command) {
  return { id, running: isRunning, exitCode };
}

/** Resolves when the condition holds after new output, or after the limit. */
function waitFor(
  condition: () => boolean,
  { limit, command, signal }: { limit: number; command: Command; signal: AbortSignal },
): Promise<void> {
  return new Promise((resolve, reject) => {
    let pending: NodeJS.Timeout | undefined;
    const finish = (end: () => void) => {
      clearTimeout(timer);
      clearTimeout(pending);
      stopListening();
      signal.removeEventListener("abort", abort);
      end();
    };
    const check = () => {
      pending = undefined;
      if (condition()) finish(resolve);
    };
    const abort = () => finish(() => reject(signal.reason));
    const timer = setTimeout(() => finish(resolve), limit);
    const stopListening = command.onChange(() => {
      pending ??= setTimeout(check, CHECK_MS);
    });
    signal.addEventListener("abort", abort);
    check();
  });
}

/**
 * Returns a function that matches text against a pattern. The agent writes the pattern, and some patterns take
 * exponential time, so matching has a timeout.
 */
function createMatcher(pattern: string): (text: string) => boolean {
  try {
    new RegExp(pattern, "m");
  } catch {
    throw new ToolError("INVALID_ARGUMENTS", `"until" is not a regular expression: ${pattern}`);
  }
  return (text) => {
    try {
      const script = "new RegExp(pattern, 'm').test(text)";
      return runInNewContext(script, { pattern, text }, { timeout: PATTERN_TIMEOUT_MS }) === true;
    } catch {
      return false;
    }
  };
}
