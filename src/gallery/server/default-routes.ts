import type { Bot } from "@/lib/records/bot";
import { emitFrame } from "@/orvane/backend/events/page-events";
import { errorResponse, HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPatch, registerPost, registerRoute } from "@/orvane/backend/router/router";
import type { ScriptedState } from "./scripted-state";

/**
 * Registers the routes that the store needs on every screen. Register them last, because they end with a catch-all
 * route.
 */
export function registerDefaultRoutes(state: ScriptedState): void {
  registerGet("/api/instances", () => jsonResponse({ instances: state.instances }));
  registerGet("/api/config", () => jsonResponse(state.config));
  registerGet("/api/routines", () => jsonResponse({ routines: state.routines, runs: state.routineRuns }));
  registerGet("/api/webhooks", () =>
    jsonResponse({ webhooks: state.webhooks, attempts: [], ingress: { available: true, baseUrl: "" } }),
  );
  registerGet("/api/bots", () => jsonResponse({ bots: state.bots }));
  registerGet("/api/bots/:id", ({ params }) => jsonResponse({ bot: requireBot(state, params.id) }));
  registerPatch("/api/bots/:id", async ({ params, body }) =>
    jsonResponse({ bot: patchBot(state, params.id, await body()) }),
  );
  registerPost("/api/bots/:id/read", ({ params }) =>
    jsonResponse({ bot: patchBot(state, params.id, { unread: false }) }),
  );

  for (const method of ["GET", "POST", "PUT", "PATCH", "DELETE"]) {
    registerRoute(method, "/api/*", ({ url }) =>
      errorResponse(`The scripted server has no route for ${method} ${url.pathname}.`, 404),
    );
  }
}

function patchBot(state: ScriptedState, id: string, patch: Partial<Bot>): Bot {
  const bot = { ...requireBot(state, id), ...patch };
  state.bots = state.bots.map((other) => (other.id === id ? bot : other));
  emitFrame({ kind: "bot", bot });
  return bot;
}

function requireBot(state: ScriptedState, id: string): Bot {
  const bot = state.bots.find((candidate) => candidate.id === id);
  if (!bot) throw new HttpError("No such bot", 404);
  return bot;
}
