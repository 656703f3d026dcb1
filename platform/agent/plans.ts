import { parseMessage } from "@shared/grammar/parse-message";
import type { Step } from "@shared/grammar/step";
import { z } from "zod";
import { readRequest } from "./request";
import type { StepContext, StepResult } from "./step-context";
import { type Todo, todos } from "./tools/todo-write";

type PlanStep = Extract<Step, { does: "plan" }>;

/**
 * Each step records the whole plan in the same message. Without limits, a single message, such as a webhook's, could
 * keep the platform busy for hours, for all users.
 */
const STEPS_MAX = 100;
const LENGTH_MAX = 10_000;

/** Records the plan's current state, then queues its next item, followed by the rest of the plan. */
export async function followPlan(plan: PlanStep, context: StepContext): Promise<StepResult> {
  const { callTool, phrases } = context;
  const { items, done, until } = plan;
  if (items.length > STEPS_MAX || items.join("").length > LENGTH_MAX) {
    const reason = `A plan can have at most ${STEPS_MAX} steps and ${LENGTH_MAX.toLocaleString("en")} characters`;
    return { say: phrases.failed(reason) };
  }
  const hasNextItem = done < until;
  const written = items.map((content, index): Todo => {
    if (index < done) return { content, status: "completed" };
    return { content, status: hasNextItem && index === done ? "in_progress" : "pending" };
  });
  await callTool("todowrite", { todos: written });
  const item = items[done];
  if (hasNextItem && item !== undefined) return { next: [...parseMessage(item).tasks, [{ ...plan, done: done + 1 }]] };
  const unknown = items.slice(0, done).filter((done) => parseMessage(done).tasks.length === 0);
  const end = item === undefined ? phrases.finishedPlan(items.length) : phrases.stoppedPlan(done, items.length, item);
  const failed = failedItems(context).flatMap((index) => items[index] ?? []);
  const notes = [failed.length > 0 && phrases.didNotWork(failed), unknown.length > 0 && phrases.onlyTicked(unknown)];
  return { say: [end, ...notes].filter(Boolean).join(" ") };
}

/**
 * Returns the indexes of the latest plan's items for which the agent has reported a failure. The tool calls don't show
 * it: the agent repeats some failed ones, and a command that fails on the user's own computer is a completed call.
 */
function failedItems({ history, phrases }: StepContext): readonly number[] {
  const reports = [phrases.failed("").trimEnd(), phrases.needsCloud(), phrases.needsThisPc()];
  const isFailure = (text: string) => {
    const firstLine = text.split("\n", 1)[0]?.toLowerCase() ?? "";
    return reports.some((report) => firstLine.includes(report.toLowerCase()));
  };
  let failed: readonly number[] = [];
  let current = -1;
  for (const part of history.flatMap(({ info, parts }) => (info.role === "assistant" ? parts : []))) {
    if (part.type === "tool" && part.tool === "todowrite") {
      const plan = todos.safeParse(part.state.input?.todos).data ?? [];
      current = plan.findIndex(({ status }) => status === "in_progress");
      // Failures of this and later items are from an earlier plan or run, because a plan runs its items in order.
      if (current >= 0) failed = failed.filter((index) => index < current);
    } else if (part.type === "text" && current >= 0 && isFailure(part.text)) {
      failed = [...new Set([...failed, current])];
    }
  }
  return failed;
}

/** Continues the latest unfinished plan. Processes as many items per turn as the original request allowed. */
export function resumePlan({ history, phrases }: StepContext): StepResult {
  const calls = history.flatMap(({ parts }) =>
    parts.filter((part) => part.type === "tool" && part.tool === "todowrite"),
  );
  const newest = calls.at(-1);
  const plan = newest?.type === "tool" ? z.object({ todos }).safeParse(newest.state.input).data?.todos : undefined;
  const done = plan?.filter(({ status }) => status === "completed").length ?? 0;
  if (!plan || done === plan.length) return { say: phrases.hasNoPlan() };
  const items = plan.map(({ content }) => content);
  return { next: [[{ does: "plan", items, done, until: Math.min(items.length, done + itemsPerTurn(history)) }]] };
}

function itemsPerTurn(history: StepContext["history"]): number {
  const steps = history
    .filter(({ info }) => info.role === "user")
    .flatMap((message) => {
      const { text, pasted } = readRequest(message);
      return parseMessage(text, pasted).tasks.flat();
    });
  return steps.findLast((step) => step.does === "plan")?.until ?? Number.POSITIVE_INFINITY;
}
