import { errorResponse, jsonResponse } from "../router/responses";
import { type RouteHandler, registerGet, registerPost, registerPut, registerRoute } from "../router/router";

/** Paths of self-hosted features. Every write method on them responds as unsupported. */
const UNSUPPORTED_PATHS = [
  "/api/computers/boxes/:id/:action",
  "/api/computers/vps/:name/remove",
  "/api/team-computers/:id",
  "/api/team-computers/:id/:action",
  "/api/fleet/upgrade",
  "/api/fleet/workspaces",
  "/api/fleet/workspaces/:slug",
  "/api/fleet/workspaces/:slug/:action",
  "/api/teams/scout",
  "/api/workspace-backup/export",
  "/api/workspace-backup/preview",
  "/api/workspace-backup/restore",
  "/api/workspace-backup/upload",
  "/api/workspace-backup/client-state",
  "/api/calendar-calls",
  "/api/calendar-calls/:id/room",
  "/api/tts/prepare",
  "/api/tts/speak",
  "/api/auth/pairing",
];

/**
 * Fallbacks for the features of a self-hosted installation, which the platform does not offer. Must be registered last,
 * so that real handlers match first.
 */
export function registerUnsupportedFeatureRoutes(): void {
  registerEmptyLists();
  registerBotFallbacks();
  registerEngineFallbacks();

  registerPost("/api/local-computer/:action", unsupportedFeatureHandler("Local computer control"));
  registerGet("/api/local-computer/instances", fixedResponseHandler({ instances: [] }));

  for (const path of UNSUPPORTED_PATHS) {
    const endpoints = ["POST", "DELETE", "PATCH", "PUT"].map((method) => `${method} ${path}`);
    registerEndpoints(endpoints, unsupportedFeatureHandler("This"));
  }

  registerGet("/api/teams/scout/directory", fixedResponseHandler({ teams: [] }));
  registerGet("/api/fleet/workspaces", fixedResponseHandler({ workspaces: [] }));
  registerGet("/api/workspace-backup/download/:id", () => errorResponse("No backups here", 404));
  registerGet("/api/workspace-backup/client-state", fixedResponseHandler({}));
  registerGet("/api/calendar-calls/:id", () => errorResponse("No such call", 404));
  registerGet("/api/settings/custom-domain", fixedResponseHandler(null));
  registerPut("/api/settings/custom-domain", unsupportedFeatureHandler("Custom domains"));
  registerGet("/api/auth/pairing", fixedResponseHandler({ open: false }));

  registerGet("/api/bots/:id/:rest", () => errorResponse("Not available on Orvane", 404));
}

/** Lists that are always empty on the platform, so that their screens show the empty state. */
function registerEmptyLists(): void {
  registerGet("/api/sidebar-sections", fixedResponseHandler({ sections: [] }));
  registerGet("/api/section-context", fixedResponseHandler({ section: "", bots: [], summary: "" }));
  registerGet("/api/team-map", fixedResponseHandler({ collaborations: [], queued: [], running: [] }));
  registerGet("/api/calendar-calls", fixedResponseHandler({ calls: [] }));
  registerGet("/api/cli-candidates", fixedResponseHandler({ candidates: [] }));
  registerGet("/api/computers/boxes", fixedResponseHandler({ boxes: [] }));
  registerGet("/api/computers/vps", fixedResponseHandler({ instances: [] }));
  registerGet("/api/team-computers", fixedResponseHandler({ computers: [] }));
  registerGet("/api/fleet", fixedResponseHandler({ available: false }));
  registerGet("/api/workspace-backup/status", fixedResponseHandler({ available: false }));
  registerGet("/api/tts/voices", fixedResponseHandler({ voices: [] }));
}

function registerBotFallbacks(): void {
  const queued = ["DELETE /api/bots/:id/queue/:queueId", "POST /api/bots/:id/queue/:queueId/steer"];
  registerEndpoints(queued, fixedResponseHandler({ ok: true }));
  registerGet("/api/bots/:id/browser/live", unsupportedFeatureHandler("A live browser view"));
  registerPost("/api/bots/:id/browser/action", unsupportedFeatureHandler("Remote browser control"));
  registerPost("/api/bots/:id/avatar/generate", unsupportedFeatureHandler("Avatar generation"));
  registerGet("/api/bots/:id/local-computer", fixedResponseHandler({ available: false, instances: [] }));
  const localVm = ["POST /api/bots/:id/local-computer/run", "POST /api/bots/:id/local-computer/remove"];
  registerEndpoints(localVm, unsupportedFeatureHandler("A local VM"));
}

function registerEngineFallbacks(): void {
  registerGet("/api/instances/claude-accounts", fixedResponseHandler({ accounts: [] }));
  registerGet("/api/instances/:id/auth", fixedResponseHandler({ authenticated: true, method: "orvane" }));
  registerEndpoints(
    [
      "POST /api/instances/:id/auth/start",
      "POST /api/instances/:id/auth/complete",
      "POST /api/instances/:id/auth/sign-out",
      "POST /api/instances/:id/claude-update",
      "POST /api/instances/:id/install",
      "POST /api/instances/:id/refresh-models",
      "POST /api/instances/:id/icon",
      "PATCH /api/instances/:id",
      "DELETE /api/instances/:id",
      "POST /api/instances",
      "POST /api/cli-test",
    ],
    unsupportedFeatureHandler("Engine management"),
  );
  registerPost("/api/keys/test", fixedResponseHandler({ ok: true, message: "Orvane manages provider keys for you." }));
  registerPost("/api/browser-engine/install", fixedResponseHandler({ ok: true, kind: "engine", version: "cloud" }));
}

/** A handler that always responds with `value`. */
function fixedResponseHandler(value: unknown): RouteHandler {
  return () => jsonResponse(value);
}

/** A handler that responds with 409 and a user-facing message, for a feature that the platform does not offer. */
function unsupportedFeatureHandler(feature: string): RouteHandler {
  return () =>
    errorResponse(`${feature} isn't part of OrvaneBot — everything runs on your Orvane cloud computer.`, 409);
}

/** Registers one handler for several "METHOD /path" strings, in order. */
function registerEndpoints(endpoints: readonly string[], handler: RouteHandler): void {
  for (const endpoint of endpoints) {
    const [method = "", path = ""] = endpoint.split(" ");
    registerRoute(method, path, handler);
  }
}
