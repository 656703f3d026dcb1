import { redactSecrets } from "@shared/values/redact-secrets";
import type { ChatMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";

/** One step of what happened in a thread. Secrets in a known format are masked in its texts. */
export interface RunStep {
  readonly id: string;
  readonly at: number;
  readonly label: string;
  readonly command?: string;
  /** "observed" for what the app only saw, such as the user's messages. */
  readonly state: "running" | "complete" | "failed" | "observed";
  readonly kind: "task" | "tool" | "screen" | "result";
}

const ERROR_PREFIX = /^error:\s*/;

/** The steps of a thread's active branch. */
export function runStepsOf(messages: readonly ChatMessage[]): readonly RunStep[] {
  const steps: RunStep[] = [];
  let isStarted = false;
  for (const message of messages) {
    const { id, at, role } = message;
    if (message.kind === "screen") {
      steps.push({ id, at, label: "Screen observed", state: "observed", kind: "screen" });
    } else if (message.kind === "activity") {
      steps.push({ id, at, kind: "tool", ...toolStep(message.tool) });
    } else if (message.kind !== "text" || !message.text.trim()) {
      // Messages of other roles are not steps of a run.
    } else if (role === "user") {
      steps.push({ id, at, label: isStarted ? "User input" : "Task started", state: "observed", kind: "task" });
      isStarted = true;
    } else {
      steps.push({ id, at, label: "Response recorded", state: "complete", kind: "result" });
    }
  }
  return steps;
}

type ToolStep = Pick<RunStep, "label" | "command" | "state">;

/** Cached because a thread can have thousands of calls, and all its steps are built again after each new message. */
const known = new WeakMap<ToolCall, ToolStep>();

function toolStep(tool: ToolCall): ToolStep {
  const step = known.get(tool) ?? describeCall(tool);
  known.set(tool, step);
  return step;
}

function describeCall({ name, ok, summary }: ToolCall): ToolStep {
  const isFailed = ok === false || ERROR_PREFIX.test(name);
  const label = redactSecrets(isFailed ? name.replace(ERROR_PREFIX, "") : name);
  const state = isFailed ? "failed" : ok ? "complete" : "running";
  return { label, state, ...(summary && { command: redactSecrets(summary) }) };
}

export function runStepsAsText(steps: readonly RunStep[]): string {
  const lines = steps.map(({ at, state, label, command }) => {
    const line = `[${new Date(at).toISOString()}] ${state} · ${label}`;
    return command ? `${line}\n  ${command}` : line;
  });
  return redactSecrets(lines.join("\n"));
}
