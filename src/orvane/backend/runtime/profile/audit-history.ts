import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { z } from "zod";
import type { SettingsHistoryRow } from "@/lib/records/bot-profile";
import { currentIdentity } from "@/lib/session/identity";
import { cloudApi } from "../../platform/cloud-api";
import { optionalFlag, optionalText } from "../../platform/lenient-fields";
import { undefinedIfForbidden } from "../../platform/not-found";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { firstValidTime } from "../bots/platform-records";

const LINE_LENGTH_MAX = 300;

const amount = z.number().catch(0);

const eventSchema = z.object({
  event_id: z.coerce.string(),
  occurred_at: optionalText,
  actor_type: optionalText,
  agent_name: optionalText,
  source: optionalText,
  resource_type: optionalText,
  action: optionalText,
  outcome: optionalText,
  error_message: optionalText,
  input_summary: optionalText,
  output_summary: optionalText,
  duration_ms: amount,
});

type AuditEvent = z.infer<typeof eventSchema>;

const auditSchema = z
  .object({ events: z.array(eventSchema).catch([]), audit_access: optionalFlag })
  .catch({ events: [], audit_access: false });

const costsSchema = z.object({
  total_cost: amount,
  llm_cost: amount,
  compute_cost: amount,
  request_count: amount,
  error_count: amount,
});

/**
 * Converts a thread's costs and audit trail to history rows. There is always at least one row: if one of the two could
 * not be loaded, a row says so.
 */
export async function auditHistory(bot: BotRecord, threadId: string): Promise<SettingsHistoryRow[]> {
  const thread = encodeURIComponent(threadId);
  const teamSize = loadTeamSize();
  const [auditResult, costsResult] = await Promise.allSettled([
    cloudApi.get(`/projects/${botIdOf(bot)}/sessions/${thread}/audit?limit=100`).catch(undefinedIfForbidden),
    cloudApi.get(`/usage/session-costs/${thread}`).catch(undefinedIfForbidden),
  ]);
  if (auditResult.status === "rejected" && costsResult.status === "rejected") throw auditResult.reason;
  const own = { at: Date.now(), actor: "orvane", canRestore: false };
  const costRow = { ...own, id: `${threadId}:cost`, via: "billing", field: "cost" };
  const emptyRow = { ...own, id: `${threadId}:empty`, via: "orvane", field: "audit" };
  const costs = costsResult.status === "fulfilled" ? costsSchema.safeParse(costsResult.value).data : undefined;
  const rows: SettingsHistoryRow[] = [];
  if (costs && costs.total_cost > 0) rows.push({ ...costRow, summary: costText(costs) });
  if (costsResult.status === "rejected") rows.push({ ...costRow, summary: missingText("cost", costsResult) });
  if (auditResult.status === "rejected")
    return [...rows, { ...emptyRow, summary: missingText("history", auditResult) }];
  const audit = auditSchema.parse(auditResult.value);
  // The audit trail does not say which person has changed a setting.
  const settingsEditor = (await teamSize) > 1 ? "someone in your team" : "you";
  rows.push(...audit.events.map((event) => eventRow(event, event.source === "settings" ? settingsEditor : "you")));
  if (rows.length > 0) return rows;
  const summary =
    audit.audit_access === false
      ? "Your account role cannot read this project's audit trail."
      : "Nothing recorded for this thread yet.";
  return [{ ...emptyRow, summary }];
}

function missingText(part: string, { reason }: PromiseRejectedResult): string {
  return `This thread's ${part} could not be loaded: ${reasonOf(reason)}`;
}

async function loadTeamSize(): Promise<number> {
  const account = currentIdentity()?.accounts[0];
  if (!account) return 1;
  const path = `/accounts/${encodeURIComponent(account.account_id)}/members`;
  const members = await cloudApi.get(path).catch(ignored("the history then names the user, as for a team of one"));
  return Array.isArray(members) ? members.length : 1;
}

function eventRow(event: AuditEvent, person: string): SettingsHistoryRow {
  return {
    id: event.event_id,
    at: firstValidTime(event.occurred_at) ?? Date.now(),
    actor: event.actor_type === "human" ? person : event.agent_name || event.actor_type || "agent",
    via: event.source || "orvane",
    field: event.resource_type || event.action || "event",
    summary: auditLineText(event),
    canRestore: false,
    before: event.input_summary,
    after: event.error_message,
  };
}

function auditLineText({ action, resource_type, outcome, error_message, output_summary, duration_ms }: AuditEvent) {
  const detail = error_message || output_summary;
  const pieces = [
    [action || "acted", resource_type].filter(Boolean).join(" ").replace(/[._]/g, " "),
    outcome && outcome !== "success" && ` — ${outcome}`,
    detail && `: ${detail}`,
    duration_ms > 1000 && ` (${(duration_ms / 1000).toFixed(1)}s)`,
  ];
  return pieces.filter(Boolean).join("").slice(0, LINE_LENGTH_MAX);
}

function costText({ total_cost, llm_cost, compute_cost, request_count, error_count }: z.infer<typeof costsSchema>) {
  const split = `${formatDollars(llm_cost)} model, ${formatDollars(compute_cost)} compute`;
  const requests = `${request_count} request${request_count === 1 ? "" : "s"}`;
  const failed = error_count === 0 ? "" : `, ${error_count} failed`;
  return `This thread has cost ${formatDollars(total_cost)} — ${split}, over ${requests}${failed}`;
}

function formatDollars(dollars: number): string {
  return `$${dollars.toFixed(2)}`;
}
