import { webhookEventData } from "@shared/triggers/webhook-prompt";
import type { RoutineRun } from "@/lib/records/routine";
import type { WebhookAttempt } from "@/lib/records/webhook";
import { isActiveRun } from "@/lib/routines/run-status";
import { shortMonthDay } from "@/lib/time/recency";
import type { Tone } from "@/ui/tone";

/** A request that a webhook received. */
export interface WebhookDelivery {
  readonly key: string;
  readonly at: number;
  readonly outcome: WebhookAttempt["outcome"];
  readonly eventName: string;
  readonly preview: string;
  readonly reason?: string | undefined;
  readonly run?: RoutineRun | undefined;
}

const SHOWN_DELIVERIES = 30;
const PREVIEW_LENGTH = 240;
const DEFAULT_EVENT = "Webhook event";

/**
 * The latest deliveries of one webhook. A run without a recorded attempt counts as an accepted request, because the
 * platform may not record attempts.
 */
export function webhookDeliveries(
  webhookId: string,
  attempts: readonly WebhookAttempt[],
  runs: readonly RoutineRun[],
): readonly WebhookDelivery[] {
  const namedRuns = new Set(attempts.map(({ runId }) => runId));
  const fromAttempts = attempts
    .filter((attempt) => attempt.webhookId === webhookId)
    .map(({ id, receivedAt, outcome, eventName, preview = "", reason, runId }) => ({
      key: id,
      at: receivedAt,
      outcome,
      eventName: eventName || (outcome === "rejected" ? "Rejected request" : DEFAULT_EVENT),
      preview,
      reason,
      run: runs.find(({ id }) => id === runId),
    }));
  const fromRuns = runs
    .filter((run) => run.webhookId === webhookId && !namedRuns.has(run.id))
    .map((run) => ({
      key: run.id,
      at: run.scheduledFor,
      outcome: "accepted" as const,
      ...webhookEventOfRun(run),
      run,
    }));
  return [...fromAttempts, ...fromRuns].sort((one, other) => other.at - one.at).slice(0, SHOWN_DELIVERIES);
}

/** Parses the event's name and data out of the prompt that the platform generated from the request. */
function webhookEventOfRun({ prompt }: Pick<RoutineRun, "prompt">) {
  const name = /^Event: (.*)$/m.exec(prompt)?.[1]?.trim();
  const data = webhookEventData(prompt);
  const blankLine = /\n\s*\n/.exec(data);
  const payload = blankLine ? data.slice(blankLine.index) : data;
  const preview = payload.replace(/\s+/g, " ").trim().slice(0, PREVIEW_LENGTH);
  return { eventName: name || DEFAULT_EVENT, preview };
}

const OUTCOME_LABELS: Readonly<Partial<Record<WebhookAttempt["outcome"], string>>> = {
  captured: "Test received",
  duplicate: "Duplicate",
  ignored: "Ignored",
  rejected: "Rejected",
};

export function deliveryLabel({ outcome, run }: Pick<WebhookDelivery, "outcome" | "run">): string {
  if (!run) return OUTCOME_LABELS[outcome] ?? "Accepted";
  if (run.status === "waiting") return "Needs you";
  return run.status.charAt(0).toUpperCase() + run.status.slice(1);
}

export function deliveryTone({ outcome, run }: Pick<WebhookDelivery, "outcome" | "run">): Tone | "secondary" {
  if (outcome === "rejected" || run?.status === "failed" || run?.status === "missed") return "danger";
  if (run && isActiveRun(run)) return "accent";
  if (run?.status === "completed") return "success";
  return outcome === "captured" || outcome === "accepted" ? "success" : "secondary";
}

export function deliveryAge(at: number | undefined, now = Date.now()): string {
  if (!at) return "Never";
  const minutes = Math.floor((now - at) / 60_000);
  if (minutes < 1) return "Just now";
  if (minutes < 60) return `${minutes}m ago`;
  return minutes < 24 * 60 ? `${Math.floor(minutes / 60)}h ago` : shortMonthDay(at);
}
