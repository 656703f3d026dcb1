import { errorResponse, jsonResponse } from "../router/responses";
import { type RouteHandler, registerGet, registerRoute } from "../router/router";

/** A handler that always responds with `value`. */
export function fixedAnswer(value: unknown): RouteHandler {
  return () => jsonResponse(value);
}

/** A handler that responds with 409 and a user-facing message, for a feature that the platform does not offer. */
export function unsupportedRoute(feature: string): RouteHandler {
  return () =>
    errorResponse(`${feature} isn't part of OrvaneBot — everything runs on your Orvane cloud computer.`, 409);
}

/** Routes for lists that are always empty on the platform, so that their screens show the empty state. */
export function registerFixedListRoutes(): void {
  registerGet("/api/sidebar-sections", fixedAnswer({ sections: [] }));
  registerGet("/api/section-context", fixedAnswer({ section: "", bots: [], summary: "" }));
  registerGet("/api/team-map", fixedAnswer({ collaborations: [], queued: [], running: [] }));
  registerGet("/api/calendar-calls", fixedAnswer({ calls: [] }));
  registerGet("/api/cli-candidates", fixedAnswer({ candidates: [] }));
  registerGet("/api/computers/boxes", fixedAnswer({ boxes: [] }));
  registerGet("/api/computers/vps", fixedAnswer({ instances: [] }));
  registerGet("/api/team-computers", fixedAnswer({ computers: [] }));
  registerGet("/api/fleet", fixedAnswer({ available: false }));
  registerGet("/api/workspace-backup/status", fixedAnswer({ available: false }));
  registerGet("/api/tts/voices", fixedAnswer({ voices: [] }));
}

/** Registers one handler for several "METHOD /path" strings, in order. */
export function registerAll(endpoints: readonly string[], handler: RouteHandler): void {
  for (const endpoint of endpoints) {
    const [method = "", path = ""] = endpoint.split(" ");
    registerRoute(method, path, handler);
  }
}
