import { oneLine } from "@shared/values/one-line";
import { z } from "zod";
import type { KnownMessage } from "../../threads/known-message";
import { visibleText } from "../../threads/pending-messages";

interface PlanStep {
  readonly content: string;
  readonly status: "pending" | "in_progress";
}

/** The prefix of the automatic message that tells a bot to continue its plan. */
const NUDGE = "Keep going:";
const NUDGES_IN_A_ROW = 3;
const MAX_STEP_LENGTH = 200;

const planSchema = z.object({ todos: z.array(z.unknown()) });
const openStepSchema = z.object({ content: z.string(), status: z.enum(["pending", "in_progress"]) });

/**
 * Builds the message that tells a bot to continue its plan. Undefined if no step is open, if the bot asked a question
 * or failed, or after three such messages in a row.
 */
export function openPlanNotice(
  messages: readonly KnownMessage[],
  wasSentHere: (text: string) => boolean,
): string | undefined {
  const requests = messages.filter(({ info }) => info.role === "user").map(visibleText);
  const request = requests.at(-1);
  const replies = messages.slice(messages.findLastIndex(({ info }) => info.role === "user") + 1);
  const last = replies.at(-1);
  if (request === undefined || !last || last.info.error || visibleText(last).endsWith("?")) return undefined;
  if (request.startsWith("<room ") || !wasSentHere(request)) return undefined;
  const othersAt = requests.findLastIndex((text) => !text.startsWith(NUDGE));
  if (requests.length - 1 - othersAt >= NUDGES_IN_A_ROW) return undefined;

  const steps = latestPlan(replies) ?? [];
  const next = steps.find(({ status }) => status === "in_progress") ?? steps[0];
  if (!next) return undefined;
  const open = steps.length === 1 ? "1 step of your plan is" : `${steps.length} steps of your plan are`;
  // The bot may have copied the step from a file or web page. In this message, it must not pass for the user's words.
  const step = oneLine(next.content).slice(0, MAX_STEP_LENGTH).replaceAll('"', "'");
  return `${NUDGE} ${open} still open, next "${step}". Carry on, and stop only to ask me something you can't decide yourself.`;
}

/** Whether the message is one that `openPlanNotice` built, possibly on another device. */
export function isOpenPlanNotice(message: KnownMessage): boolean {
  return visibleText(message).startsWith(NUDGE);
}

/** The open steps of the most recent plan; undefined if there is no plan. */
function latestPlan(messages: readonly KnownMessage[]): readonly PlanStep[] | undefined {
  const plan = messages
    .flatMap(({ parts }) => [...parts.values()])
    .flatMap((part) => {
      if (part.type !== "tool" || part.state.status !== "completed" || !/^todo_?write$/.test(part.tool)) return [];
      return planSchema.safeParse(part.state.input).data ?? [];
    })
    .at(-1);
  return plan?.todos.flatMap((step) => openStepSchema.safeParse(step).data ?? []);
}
