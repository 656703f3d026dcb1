import { jsonResponse } from "../router/responses";
import { registerGet, registerPost } from "../router/router";
import { markRunSeen, refreshAutomations, webhookBaseUrl } from "../runtime/routines/automations";

/** Routes that list routines and webhooks, and those for the results of runs. */
export function registerRoutineRoutes(): void {
  registerGet("/api/routines", async () => {
    const { routines, runs } = await refreshAutomations();
    return jsonResponse({ routines, runs });
  });

  registerPost("/api/routine-runs/:id/seen", ({ params }) => {
    markRunSeen(params.id);
    return jsonResponse({ ok: true, id: params.id });
  });

  registerGet("/api/webhooks", async () => {
    const { webhooks } = await refreshAutomations();
    return jsonResponse({ webhooks, attempts: [], ingress: { available: true, baseUrl: webhookBaseUrl(webhooks) } });
  });
}
