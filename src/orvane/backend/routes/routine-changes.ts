import { z } from "zod";
import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerPatch, registerPost } from "../router/router";
import { findRuns, publishOutputs } from "../runtime/routines/automations";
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

const outputsSchema = z.object({ runIds: z.array(z.string()).optional() });

/** Routes that change or run routines and webhooks, and load outputs of runs. Changes are also published as frames. */
export function registerRoutineChangeRoutes(): void {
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
  registerPost("/api/routine-runs/:id/cancel", async ({ params, body }) =>
    jsonResponse({ ok: true, run: await cancelRun(params.id, await body()) }),
  );
  registerPost("/api/routine-runs/outputs", async ({ body }) => {
    const { runIds } = outputsSchema.parse(await body());
    await publishOutputs(findRuns(runIds), runIds?.length);
    return jsonResponse({ ok: true });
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
