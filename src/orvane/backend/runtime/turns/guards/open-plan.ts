import { z } from "zod";
import type { KnownMessage } from "../../threads/conversation";
import { personalText } from "../../threads/sent-messages";

interface PlanStep {
  readonly content: string;
  readonly status: "pending" | "in_progress";
}

/** How a message begins that asks a bot to go on with its plan. */
const NUDGE = "Keep going:";
const NUDGES_IN_A_ROW = 3;
const LONGEST_STEP = 200;

const planSchema = z.object({ todos: z.array(z.unknown()) });
const openStepSchema = z.object({ content: z.string(), status: z.enum(["pending", "in_progress"]) });

/**
 * The message that asks a bot to carry on with what is open in its plan. Nothing when nothing is open, when the bot
 * waits for an answer or has failed, and after three such messages in a row.
 */
export function openPlanNotice(
  messages: readonly KnownMessage[],
  wasSentHere: (text: string) => boolean,
): string | undefined {
  const requests = messages.filter(({ info }) => info.role === "user").map(personalText);
  const request = requests.at(-1);
  const answers = messages.slice(messages.findLastIndex(({ info }) => info.role === "user") + 1);
  const last = answers.at(-1);
  if (request === undefined || !last || last.info.error || personalText(last).endsWith("?")) return undefined;
  if (request.startsWith("<room ") || !wasSentHere(request)) return undefined;
  const othersAt = requests.findLastIndex((text) => !text.startsWith(NUDGE));
  if (requests.length - 1 - othersAt >= NUDGES_IN_A_ROW) return undefined;

  const steps = latestPlan(answers) ?? [];
  const next = steps.find(({ status }) => status === "in_progress") ?? steps[0];
  if (!next) return undefined;
  const open = steps.length === 1 ? "1 step of your plan is" : `${steps.length} steps of your plan are`;
  const step = next.content.trim().slice(0, LONGEST_STEP);
  return `${NUDGE} ${open} still open, next "${step}". Carry on, and stop only to ask me something you can't decide yourself.`;
}

/** The open steps of the plan that was written last; nothing when there is none. */
export function latestPlan(messages: readonly KnownMessage[]): readonly PlanStep[] | undefined {
  const plan = messages
    .flatMap(({ parts }) => [...parts.values()])
    .flatMap((part) => {
      if (part.type !== "tool" || part.state.status !== "completed" || !/^todo_?write$/.test(part.tool)) return [];
      return planSchema.safeParse(part.state.input).data ?? [];
    })
    .at(-1);
  return plan?.todos.flatMap((step) => openStepSchema.safeParse(step).data ?? []);
}
