import type { RuntimeQuestion } from "@shared/runtime/events";
import type { z } from "zod";
import type { Computer } from "../../computer/computer";
import type { Answers } from "../open-requests";
import type { AgentSettings } from "../settings";

/** How much of a tool's output the conversation keeps, in characters. Every page that opens the thread loads it. */
export const MAX_OUTPUT_LENGTH = 1_000_000;

/** The services that a tool can use while it runs. The signal aborts when the turn is stopped. */
export interface ToolContext {
  readonly computer: Computer;
  readonly settings: AgentSettings;
  readonly signal: AbortSignal;
  /** Resolves when the user allows the action; rejects if the user denies it. */
  allow(permission: string, ...patterns: string[]): Promise<void>;
  ask(questions: RuntimeQuestion[]): Promise<Answers>;
  /** Updates the output that the conversation shows while the tool runs. */
  show(output: string): void;
}

export interface ToolResult {
  readonly output: string;
  /** A label for the call, if its input does not make the purpose obvious. */
  readonly title?: string;
  readonly metadata?: Readonly<Record<string, unknown>>;
}

/** A tool of the agent. It reports failure by throwing an error whose message is shown to the user. */
export interface Tool {
  readonly name: string;
  use(input: unknown, context: ToolContext): Promise<ToolResult>;
}

export function defineTool<Input>(
  name: string,
  inputs: z.ZodType<Input>,
  use: (input: Input, context: ToolContext) => Promise<ToolResult>,
): Tool {
  return {
    name,
    use(given, context) {
      const read = inputs.safeParse(given);
      if (read.success) return use(read.data, context);
      const errors = read.error.issues.map(({ path, message }) => `${path.join(".") || "input"}: ${message}`);
      throw new Error(`${name} can't work with this input. ${errors.join("; ")}`);
    },
  };
}
