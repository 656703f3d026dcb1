import { errorResponse, jsonResponse } from "../router/responses";
import { type RouteHandler, registerGet, registerRoute } from "../router/router";

/** Answers always the same value. */
export function fixedAnswer(value: unknown): RouteHandler {
  return () => jsonResponse(value);
}

/** Refuses what a workspace on the platform does not have, in words that a screen can show. */
export function unsupportedRoute(feature: string): RouteHandler {
  return () =>
    errorResponse(`${feature} isn't part of OrvaneBot — everything runs on your Orvane cloud computer.`, 409);
}

/** Lists that are always empty here. Screens that ask for them show their empty state. */
export function registerFixedListRoutes(): void {
  registerGet("/api/sidebar-sections", fixedAnswer({ sections: [] }));
  registerGet("/api/section-context", fixedAnswer({ section: "", bots: [], summary: "" }));
  registerGet("/api/team-map", fixedAnswer({ collaborations: [], queued: [], running: [] }));
  registerGet("/api/calendar-calls", fixedAnswer({ calls: [] }));
  registerGet("/api/mcp/servers", fixedAnswer({ servers: [] }));
  registerGet("/api/cli-candidates", fixedAnswer({ candidates: [] }));
  registerGet("/api/local-computer", fixedAnswer({ available: false }));
  registerGet("/api/computers/boxes", fixedAnswer({ boxes: [] }));
  registerGet("/api/computers/vps", fixedAnswer({ instances: [] }));
  registerGet("/api/team-computers", fixedAnswer({ computers: [] }));
  registerGet("/api/fleet", fixedAnswer({ available: false }));
  registerGet("/api/workspace-backup/status", fixedAnswer({ available: false }));
  registerGet("/api/tts/voices", fixedAnswer({ voices: [] }));
}

/** Registers one handler for several "METHOD /path" texts, in their order. */
export function registerAll(places: readonly string[], handler: RouteHandler): void {
  for (const place of places) {
    const [method = "", path = ""] = place.split(" ");
    registerRoute(method, path, handler);
  }
}
