import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerGet, registerPatch, registerPost } from "../router/router";
import { markRunSeen, publishOutputs, refreshAutomations, webhookBaseUrl } from "../runtime/routines/automations";
import {
  cancelRun,
  changeRoutine,
  changeWebhook,
  createRoutine,
  createWebhook,
  deleteRoutine,
  deleteWebhook,
  runRoutine,
} from "../runtime/routines/routines";

/** Routes for routines, their runs and webhooks. Changes are also published as frames. */
export function registerRoutineRoutes(): void {
  registerGet("/api/routines", async () => {
    const { routines, runs } = await refreshAutomations();
    return jsonResponse({ routines, runs });
  });
  registerPost("/api/routines", async ({ body, attempt }) =>
    jsonResponse({ routine: await createRoutine(await body(), attempt) }, 201),
  );
  registerPatch("/api/routines/:id", async ({ params, body }) =>
    jsonResponse({ routine: await changeRoutine(params.id, await body()) }),
  );
  registerDelete("/api/routines/:id", async ({ params }) => {
    await deleteRoutine(params.id);
    return jsonResponse({ ok: true });
  });
  registerPost("/api/routines/:id/run", async ({ params }) => jsonResponse({ run: await runRoutine(params.id) }));

  registerPost("/api/routine-runs/outputs", async () => {
    await publishOutputs();
    return jsonResponse({ ok: true });
  });
  registerPost("/api/routine-runs/:id/cancel", async ({ params, body }) =>
    jsonResponse({ ok: true, run: await cancelRun(params.id, await body()) }),
  );
  registerPost("/api/routine-runs/:id/seen", ({ params }) => {
    markRunSeen(params.id);
    return jsonResponse({ ok: true, id: params.id });
  });

  registerGet("/api/webhooks", async () => {
    const { webhooks } = await refreshAutomations();
    return jsonResponse({ webhooks, attempts: [], ingress: { available: true, baseUrl: webhookBaseUrl(webhooks) } });
  });
  registerPost("/api/webhooks", async ({ body, attempt }) =>
    jsonResponse(await createWebhook(await body(), attempt), 201),
  );
  registerPatch("/api/webhooks/:id", async ({ params, body }) =>
    jsonResponse({ webhook: await changeWebhook(params.id, await body()) }),
  );
  registerDelete("/api/webhooks/:id", async ({ params }) => {
    await deleteWebhook(params.id);
    return jsonResponse({ ok: true });
  });
  registerPost("/api/webhooks/:id/rotate", () => {
    throw new HttpError("Orvane webhook URLs are fixed per trigger — delete and recreate to rotate", 409);
  });
}
