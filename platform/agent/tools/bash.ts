import { setTimeout as wait } from "node:timers/promises";
import { z } from "zod";
import type { Outbox } from "../../outbox/outbox";
import { isConnectCommand, runPlatformCommand } from "./platform-command";
import { defineTool, MAX_OUTPUT_LENGTH, type Tool } from "./tool";

const SHOWN_WHILE_RUNNING = 10_000;
const SERVER_STARTS_WITHIN_MS = 5000;

const inputs = z.object({
  command: z.string().min(1),
  /**
   * Whether to leave the command running, for example a server, which does not exit by itself. The tool then waits only
   * for the first line of output, and fails if the command fails before that.
   */
  background: z.boolean().optional(),
});

/** Runs a shell command on the bot's computer. Commands of the platform's own CLI are handled in-process. */
export function createBashTool(outbox: Outbox): Tool {
  return defineTool(
    "bash",
    inputs,
    async ({ command, background = false }, { computer, settings, signal, allow, show }) => {
      if (!isConnectCommand(command)) await allow("bash", command);
      const ofPlatform = await untilAborted(signal, runPlatformCommand(command, outbox, settings));
      if (ofPlatform) return ofPlatform;

      let output = "";
      let firstLine = () => {};
      const said = new Promise<void>((resolve) => {
        firstLine = resolve;
      });
      const onOutput = (text: string) => {
        output = (output + text).slice(-MAX_OUTPUT_LENGTH);
        if (output.includes("\n")) firstLine();
        show(output.slice(-SHOWN_WHILE_RUNNING));
      };
      let endedWith: number | null = 0;
      const onEnd = (exitCode: number | null) => {
        endedWith = exitCode;
        firstLine();
      };
      const { exitCode } = await computer.run(command, { signal, onOutput, onEnd, inBackground: background });
      signal.throwIfAborted();
      if (background) await Promise.race([said, wait(SERVER_STARTS_WITHIN_MS, undefined, { signal, ref: false })]);
      else endedWith = exitCode;
      if (endedWith !== 0) throw new Error(`${output.trimEnd()}\n${describeExit(endedWith)}`.trimStart());
      return { output: output.trimEnd() };
    },
  );
}

/** Awaits work that continues without the turn, but stops waiting when the turn is aborted. */
function untilAborted<Result>(signal: AbortSignal, work: Promise<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    const abort = () => reject(signal.reason);
    signal.addEventListener("abort", abort, { once: true });
    work.then(resolve, reject).finally(() => signal.removeEventListener("abort", abort));
  });
}

function describeExit(exitCode: number | null): string {
  return exitCode === null ? "The command was ended" : `The command failed with exit code ${exitCode}`;
}
