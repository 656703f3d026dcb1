import { type Context, Hono } from "hono";
import { HTTPException } from "hono/http-exception";
import { z } from "zod";
import { requireManagedAccount } from "../accounts/member-routes";
import type { SignedIn } from "../accounts/signed-in";
import { type InProject, requireAgent } from "../projects/project-routes";
import { jsonBody } from "../server/json-body";
import type { TriggerChanges, Triggers } from "./bot-triggers";
import type { Trigger } from "./trigger-records";
import type { TriggerRuns } from "./trigger-runs";

const PATH = "/projects/:projectId/triggers";

const changes = z.object({
  name: z.string().trim().min(1).max(200).optional(),
  enabled: z.boolean().optional(),
  prompt_template: z.string().max(100_000).optional(),
  session_mode: z.enum(["fresh", "pinned"]).optional(),
  session_id: z.string().nullable().optional(),
  cron: z.string().nullable().optional(),
  run_at: z.iso.datetime({ offset: true }).nullable().optional(),
  timezone: z.string().optional(),
  remember_last_run: z.boolean().optional(),
});

const newTrigger = changes.extend({
  slug: z.string().regex(/^[a-z0-9][a-z0-9-]{0,63}$/),
  name: z.string().trim().min(1).max(200),
  type: z.enum(["cron", "webhook"]),
  agent: z.string().optional(),
});

/** `onTaken` is called when a trigger gets another owner, with its previous state and the new owner's id. */
export function triggerRoutes(
  triggers: Triggers,
  runs: TriggerRuns,
  webhookUrl: (key: string) => string,
  onTaken: (trigger: Trigger, userId: string) => void,
) {
  const routes = new Hono<InProject>();

  routes.get(PATH, listResponse);

  routes.post(PATH, jsonBody(newTrigger), (context) => {
    const { project, user } = context.var;
    const { slug, name, type, agent, ...settings } = context.req.valid("json");
    const agentName = requireAgent(project, agent && agent !== "default" ? agent : project.agent.name).name;
    const { projectId } = project;
    triggers.add({ ...toTriggerChanges(settings), projectId, ownerId: user.userId, slug, name, type, agentName });
    return listResponse(context, 201);
  });

  routes.patch(`${PATH}/:slug`, jsonBody(changes), (context) => {
    const { userId } = context.var.user;
    const trigger = requireTrigger(context);
    const { ownerId } = triggers.change(trigger, toTriggerChanges(context.req.valid("json")), userId);
    if (ownerId !== trigger.ownerId) onTaken(trigger, userId);
    return listResponse(context);
  });

  routes.delete(`${PATH}/:slug`, (context) => {
    triggers.remove(requireTrigger(context));
    return context.json({});
  });

  routes.post(`${PATH}/:slug/fire`, (context) => {
    const trigger = requireTrigger(context);
    if (trigger.ownerId !== context.var.user.userId) {
      const message =
        "This runs as the person who wrote its instructions, so only they can start it. Change them to make it yours.";
      return context.json({ message }, 403);
    }
    const run = runs.start(trigger, "manual");
    if (!run) return context.json({ message: "Too many runs are waiting" }, 429);
    return context.json({ session_id: run.sessionId });
  });

  return routes;

  function listResponse(context: Context<InProject>, status: unknown = 200): Response {
    const ofProject = triggers.ofProject(context.var.project.projectId);
    return context.json(
      { triggers: ofProject.map((trigger) => describeTrigger(trigger, context.var.user.userId)) },
      status === 201 ? 201 : 200,
    );
  }

  function requireTrigger(context: Context<InProject>): Trigger {
    const trigger = triggers.find(context.var.project.projectId, context.req.param("slug") ?? "");
    if (!trigger) throw new HTTPException(404, { message: "There is no such routine or webhook" });
    return trigger;
  }

  /**
   * Converts a trigger to its API representation. Includes a webhook's address only for its owner, because anybody who
   * knows it can send prompts to the bot in the owner's name.
   */
  function describeTrigger(trigger: Trigger, userId: string): object {
    const { lastRun, pinnedSessionId } = trigger;
    const key = trigger.ownerId === userId ? triggers.webhookKeyOf(trigger) : undefined;
    return {
      slug: trigger.slug,
      name: trigger.name,
      type: trigger.type,
      agent: trigger.agentName,
      enabled: trigger.isEnabled,
      prompt_template: trigger.prompt,
      cron: trigger.cron,
      run_at: trigger.runAt,
      timezone: trigger.timeZone,
      session_mode: pinnedSessionId ? "pinned" : "fresh",
      session_id: pinnedSessionId ?? lastRun?.sessionId ?? null,
      remember_last_run: trigger.remembersLastRun,
      last_fired_at: lastRun?.startedAt ?? null,
      last_attempt_at: lastRun?.startedAt ?? null,
      last_status: lastRun?.status ?? null,
      last_error: lastRun?.error ?? null,
      webhook_url: key ? webhookUrl(key) : null,
    };
  }
}

/**
 * The route that renews the addresses of all webhooks in an account, because a person who has left it may know them.
 */
export function webhookRenewalRoutes(triggers: Triggers, onRenewed: (webhook: Trigger) => void): Hono<SignedIn> {
  return new Hono<SignedIn>().post("/accounts/:accountId/webhooks/renew", (context) => {
    for (const webhook of triggers.webhooksOfAccount(requireManagedAccount(context).ownerId)) {
      triggers.renewAddress(webhook);
      onRenewed(webhook);
    }
    return context.json({});
  });
}

function toTriggerChanges(settings: z.infer<typeof changes>): TriggerChanges {
  const { name, enabled, prompt_template, session_mode, session_id, cron, run_at, timezone, remember_last_run } =
    settings;
  const pinned = session_mode === "pinned" ? session_id : session_mode === "fresh" ? null : undefined;
  return withoutUndefined({
    name,
    isEnabled: enabled,
    prompt: prompt_template,
    pinnedSessionId: pinned,
    cron,
    runAt: run_at,
    timeZone: timezone,
    remembersLastRun: remember_last_run,
  });
}

function withoutUndefined(changes: { [Key in keyof TriggerChanges]: TriggerChanges[Key] | undefined }): TriggerChanges {
  return Object.fromEntries(Object.entries(changes).filter(([, value]) => value !== undefined));
}
