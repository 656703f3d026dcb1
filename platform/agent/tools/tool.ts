import type { RuntimeQuestion } from "@shared/runtime/events";
import type { z } from "zod";
import type { Computer } from "../../computer/computer";
import type { AgentSettings } from "../agents";
import type { Answers } from "../open-requests";

/** What a tool has while it works. Its signal ends with the turn. */
export interface Workplace {
  readonly computer: Computer;
  readonly settings: AgentSettings;
  readonly signal: AbortSignal;
  /** Holds the tool until the person allows it; fails when they refuse. */
  allow(permission: string, ...patterns: string[]): Promise<void>;
  ask(questions: RuntimeQuestion[]): Promise<Answers>;
  /** Shows the output so far. */
  show(output: string): void;
}

export interface ToolResult {
  readonly output: string;
  /** What it worked on, where its input does not name that plainly. */
  readonly title?: string;
  readonly metadata?: Readonly<Record<string, unknown>>;
}

/** One thing that the agent can do by itself. What goes wrong is thrown, in words for the person. */
export interface Tool {
  readonly name: string;
  use(input: unknown, workplace: Workplace): Promise<ToolResult>;
}

export function tool<Input>(
  name: string,
  inputs: z.ZodType<Input>,
  use: (input: Input, workplace: Workplace) => Promise<ToolResult>,
): Tool {
  return {
    name,
    use(given, workplace) {
      const read = inputs.safeParse(given);
      if (read.success) return use(read.data, workplace);
      const problems = read.error.issues.map(({ path, message }) => `${path.join(".") || "input"}: ${message}`);
      throw new Error(`${name} can't work with this input. ${problems.join("; ")}`);
    },
  };
}
