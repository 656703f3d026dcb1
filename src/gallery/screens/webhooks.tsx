import { composeWebhookPrompt } from "@shared/triggers/webhook-prompt";
import { useState } from "react";
import { WebhooksPage } from "@/automations/webhooks/webhooks-page";
import type { RoutineRun } from "@/lib/records/routine";
import type { Webhook, WebhookAttempt } from "@/lib/records/webhook";
import { emitFrame } from "@/orvane/backend/events/page-events";
import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerDelete, registerPatch, registerPost } from "@/orvane/backend/router/router";
import { useAppStore } from "@/store";
import { Button } from "@/ui";
import type { ScriptedState } from "../server/scripted-state";

/**
 * The webhooks page. The app itself has no control that opens it. Unlike the platform, this server returns a credential
 * for each private URL and reports deliveries.
 */
export function Screen() {
  const bots = useAppStore((state) => state.bots.filter(({ hidden }) => !hidden));
  const [createRequest, setCreateRequest] = useState(0);
  return (
    <main className="flex min-h-0 flex-1 flex-col">
      <header className="flex items-center justify-between border-b px-4 py-3 md:px-6">
        <h1 className="font-semibold text-xl">Webhooks</h1>
        <Button onClick={() => setCreateRequest((count) => count + 1)}>New webhook</Button>
      </header>
      <WebhooksPage bots={bots} createRequest={createRequest} onCreateHandled={() => setCreateRequest(0)} />
    </main>
  );
}

let made = 0;

export function setUpServer(state: ScriptedState): void {
  const credential = () => {
    made += 1;
    const endpointUrl = "https://hooks.example/in";
    return { endpointUrl, secret: `secret-${made}`, url: `${endpointUrl}/private-${made}` };
  };
  const saveWebhook = (webhook: Webhook) => {
    const others = state.webhooks.filter(({ id }) => id !== webhook.id);
    state.webhooks = [webhook, ...others];
    return webhook;
  };
  registerPost("/api/webhooks", async ({ body }) => {
    const { botId, ...fields } = (await body()) as unknown as Webhook;
    if (!state.bots.some(({ id }) => id === botId)) throw new HttpError("Pick a bot for this webhook");
    made += 1;
    const now = Date.now();
    const id = `${botId}:hook-${made}`;
    const webhook = saveWebhook({
      ...fields,
      id,
      botId,
      endpointId: id,
      createdAt: now,
      updatedAt: now,
      deliveryCount: 0,
    });
    return jsonResponse({ webhook, credential: credential() }, 201);
  });
  registerPatch("/api/webhooks/:id", async ({ params, body }) =>
    jsonResponse({ webhook: saveWebhook({ ...requireWebhook(state, params.id), ...(await body()) }) }),
  );
  registerDelete("/api/webhooks/:id", ({ params }) => {
    state.webhooks = state.webhooks.filter(({ id }) => id !== params.id);
    return jsonResponse({ ok: true });
  });
  registerPost("/api/webhooks/:id/rotate", ({ params }) =>
    jsonResponse({ webhook: requireWebhook(state, params.id), credential: credential() }),
  );
}

export function ServerControls({ state }: { readonly state: ScriptedState }) {
  function addDelivery(isAccepted: boolean) {
    const [webhook] = state.webhooks;
    if (!webhook) return;
    made += 1;
    const run = isAccepted ? runOf(webhook) : undefined;
    const attempt: WebhookAttempt = {
      id: `attempt-${made}`,
      webhookId: webhook.id,
      receivedAt: Date.now(),
      outcome: isAccepted ? "accepted" : "rejected",
      ...(run ? { eventName: "push", preview: "The build failed", runId: run.id } : { reason: "Not valid JSON" }),
    };
    if (run) emitFrame({ kind: "routine.run", run });
    emitFrame({ kind: "webhook.attempt", attempt });
  }
  return (
    <>
      <Button onClick={() => addDelivery(true)}>Send a request</Button>
      <Button onClick={() => addDelivery(false)}>Send broken JSON</Button>
    </>
  );
}

function runOf({ id, name, botId }: Webhook): RoutineRun {
  const now = Date.now();
  return {
    id: `run-${made}`,
    routineId: id,
    routineName: name,
    prompt: composeWebhookPrompt("", { task: "Check the build", type: "push", payload: '{"task":"Check the build"}' }),
    target: "bot",
    botId,
    runOn: "cloud",
    status: "running",
    manual: false,
    triggerSource: "webhook",
    webhookId: id,
    threadId: `${botId}-thread`,
    scheduledFor: now,
    createdAt: now,
  };
}

function requireWebhook(state: ScriptedState, id: string): Webhook {
  const webhook = state.webhooks.find((candidate) => candidate.id === id);
  if (!webhook) throw new HttpError("No such webhook", 404);
  return webhook;
}
