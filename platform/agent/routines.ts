import { parseMessage } from "@shared/grammar/parse-message";
import type { Step } from "@shared/grammar/step";
import { deriveTitle } from "./request";
import type { RoutineSummary } from "./settings";
import type { StepContext, StepResult } from "./step-context";
import { setupCommand } from "./tools/setup-commands";

const DAY_MS = 86_400_000;

export async function createRoutine(
  { task, time }: Extract<Step, { does: "create-routine" }>,
  { callTool, phrases }: StepContext,
): Promise<StepResult> {
  const name = deriveTitle({ from: "user", text: task, pasted: "", files: [] }) || "Routine";
  const [hour, minute] = time.daily?.split(":").map(Number) ?? [];
  const when = time.daily ? { cron: `${minute} ${hour} * * *` } : { inMinutes: time.inMinutes };
  const outcome = await callTool("bash", { command: setupCommand("routines create", { name, prompt: task, ...when }) });
  if (!outcome.ok) return { say: phrases.failed(outcome.error) };
  return { say: time.daily ? phrases.runsDaily(time.daily) : phrases.runsIn(time.inMinutes ?? 0) };
}

export async function addWebhook(name: string, { callTool, phrases }: StepContext): Promise<StepResult> {
  const outcome = await callTool("bash", { command: setupCommand("routines create", { name }) });
  if (!outcome.ok) return { say: phrases.failed(outcome.error) };
  return { say: phrases.addedWebhook(name, String(outcome.metadata?.address)) };
}

/** Matches the request in a check-in's prompt to send the user a message if something needs them. */
const CHANNEL_REQUEST = /\bthrough your (?:Slack|Inkbox) channel\b/;

/** Runs the task that a responsibility describes. If the agent cannot interpret it, the reply says so. */
export function checkIn(responsibility: string, { history, phrases }: StepContext): StepResult {
  const { tasks } = parseMessage(responsibility);
  if (tasks.length > 0) return { next: tasks };
  const prompt = history.findLast(({ info }) => info.role === "user")?.parts ?? [];
  const isToBeSent = prompt.some((part) => part.type === "text" && CHANNEL_REQUEST.test(part.text));
  const report = phrases.cannotLookAfter(responsibility);
  return { say: isToBeSent ? `${report} ${phrases.cannotSendReport()}` : report };
}

/** Summarizes the bot's routines: the runs since yesterday, the next runs of today, and the failures. */
export function summarizeRoutines({ settings, phrases }: StepContext, now = Date.now()): StepResult {
  const midnight = new Date(now).setHours(0, 0, 0, 0);
  const tomorrow = new Date(midnight).setDate(new Date(midnight).getDate() + 1);
  const routines = settings.routines.list();
  const ran = routines.filter(({ lastRun }) => lastRun && lastRun.startedAt >= midnight - DAY_MS);
  const failed = ran.filter(({ lastRun }) => lastRun?.status === "failed");
  const planned = routines
    .filter(({ nextRunAt }) => nextRunAt !== null && nextRunAt < tomorrow)
    .sort((one, other) => Number(one.nextRunAt) - Number(other.nextRunAt));
  return {
    say: phrases.brief({
      happened: ran.filter((routine) => !failed.includes(routine)).map(({ name }) => name),
      planned: planned.map(({ name, nextRunAt }) => `${clockTime(nextRunAt)} ${name}`),
      needsUser: failed.map(describeFailure),
    }),
  };
}

function describeFailure({ name, lastRun }: RoutineSummary): string {
  return `${name}: ${lastRun?.error}`;
}

function clockTime(time: number | null): string {
  return new Date(time ?? 0).toTimeString().slice(0, 5);
}
