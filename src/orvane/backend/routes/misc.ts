import { errorResponse } from "../router/responses";
import { registerGet } from "../router/router";
import { registerAlwaysAllowRoutes } from "./always-allow";
import { registerFolderRoutes } from "./bot-folders";
import { registerComputerStatusRoute } from "./computer-status";
import { fixedAnswer, registerAll, unsupportedRoute } from "./fixed-answers";
import { registerMessageFileRoutes } from "./message-files";
import { registerSidebarSectionRoutes } from "./sidebar-sections";
import { registerUsageRoutes } from "./usage";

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

/** The remaining routes and the fallbacks. Must be registered last so that real handlers match first. */
export function registerMiscRoutes(): void {
  registerUsageRoutes();
  registerFolderRoutes();
  registerAlwaysAllowRoutes();
  registerComputerStatusRoute();
  registerBotFallbacks();
  registerEngineFallbacks();
  registerMessageFileRoutes();

  registerAll(["POST /api/local-computer/:action"], unsupportedRoute("Local computer control"));
  registerGet("/api/local-computer/instances", fixedAnswer({ instances: [] }));

  const never = unsupportedRoute("This");
  for (const path of UNSUPPORTED_PATHS)
    registerAll([`POST ${path}`, `DELETE ${path}`, `PATCH ${path}`, `PUT ${path}`], never);

  registerGet("/api/teams/scout/directory", fixedAnswer({ teams: [] }));
  registerGet("/api/fleet/workspaces", fixedAnswer({ workspaces: [] }));
  registerGet("/api/workspace-backup/download/:id", () => errorResponse("No backups here", 404));
  registerGet("/api/workspace-backup/client-state", fixedAnswer({}));
  registerGet("/api/calendar-calls/:id", () => errorResponse("No such call", 404));
  registerGet("/api/settings/custom-domain", fixedAnswer(null));
  registerAll(["PUT /api/settings/custom-domain"], unsupportedRoute("Custom domains"));
  registerGet("/api/auth/pairing", fixedAnswer({ open: false }));

  registerGet("/api/bots/:id/:rest", () => errorResponse("Not available on Orvane", 404));
  registerSidebarSectionRoutes();
}

function registerBotFallbacks(): void {
  const queued = ["DELETE /api/bots/:id/queue/:queueId", "POST /api/bots/:id/queue/:queueId/steer"];
  registerAll(queued, fixedAnswer({ ok: true }));
  registerAll(["GET /api/bots/:id/browser/live"], unsupportedRoute("A live browser view"));
  registerAll(["POST /api/bots/:id/browser/action"], unsupportedRoute("Remote browser control"));
  registerAll(["POST /api/bots/:id/avatar/generate"], unsupportedRoute("Avatar generation"));
  registerGet("/api/bots/:id/local-computer", fixedAnswer({ available: false, instances: [] }));
  const localVm = ["POST /api/bots/:id/local-computer/run", "POST /api/bots/:id/local-computer/remove"];
  registerAll(localVm, unsupportedRoute("A local VM"));
}

function registerEngineFallbacks(): void {
  registerGet("/api/instances/claude-accounts", fixedAnswer({ accounts: [] }));
  registerGet("/api/instances/:id/auth", fixedAnswer({ authenticated: true, method: "orvane" }));
  registerAll(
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
    unsupportedRoute("Engine management"),
  );
  const keysResponse = { ok: true, message: "Orvane manages provider keys for you." };
  registerAll(["POST /api/keys/test"], fixedAnswer(keysResponse));
  registerAll(["POST /api/browser-engine/install"], fixedAnswer({ ok: true, kind: "engine", version: "cloud" }));
}
