import { composeWebhookPrompt } from "@shared/triggers/webhook-prompt";
import { isRecord } from "@shared/values/is-record";
import { tryParseJson } from "@shared/values/try-parse-json";
import { Hono } from "hono";
import { limitBody } from "../server/limit-bodies";
import type { Triggers } from "./bot-triggers";
import type { TriggerRuns } from "./trigger-runs";

export const WEBHOOK_PATH = "/webhooks";

const BODY_BYTES_MAX = 1_000_000;
const TYPE_LENGTH_MAX = 100;

/** Matches headers that contain the type of an event. */
const TYPE_HEADER = /^(?:x-(?:[\w-]+-)?event(?:-type|-name|-key)?|ce-type)$/;

/** The public URLs of webhooks. Senders need no credentials besides the unguessable key in the path. */
export function webhookAddresses(triggers: Triggers, runs: TriggerRuns): Hono {
  const routes = new Hono();
  routes.post(`${WEBHOOK_PATH}/:key`, limitBody(BODY_BYTES_MAX, "The request is larger than 1 MB"), async (context) => {
    const trigger = triggers.findWebhook(context.req.param("key"));
    if (!trigger) return context.json({ message: "There is no such webhook" }, 404);
    if (!trigger.isEnabled) return context.json({ message: "This webhook is paused" }, 403);
    const payload = await context.req.text();
    const body = tryParseJson(payload);
    if (body === undefined) return context.json({ message: "The request is not valid JSON" }, 400);
    const task = isRecord(body) && typeof body.task === "string" ? body.task : "";
    const prompt = composeWebhookPrompt(trigger.prompt, { task, type: typeOf(context.req.header()), payload });
    const run = runs.start(trigger, "webhook", prompt);
    if (!run) return context.json({ message: "Too many requests are waiting. Try again later." }, 429);
    return context.json({ accepted: true }, 202);
  });
  return routes;
}

function typeOf(headers: Readonly<Record<string, string>>): string {
  const header = Object.keys(headers).find((name) => TYPE_HEADER.test(name));
  return (header && headers[header]?.trim().slice(0, TYPE_LENGTH_MAX)) || "Webhook event";
}
