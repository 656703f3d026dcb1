import { teamOf } from "@/lib/bots/team";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { emitFrame } from "@/orvane/backend/events/page-events";
import { jsonResponse } from "@/orvane/backend/router/responses";
import { registerDelete, registerGet, registerPatch, registerPost, registerPut } from "@/orvane/backend/router/router";
import type { TeamMapData } from "@/team-map/model/bot-edges";
import type { ScriptedState } from "../server/scripted-state";

const INSTRUCTIONS_LIMIT = 24_000;

/**
 * Registers routes for the teams, their shared instructions, and the connections between bots. The default routes do
 * not include them.
 */
export function registerTeamRoutes(state: ScriptedState, groups: readonly Group[], edges: TeamMapData): void {
  let teams: readonly string[] = ["Studio", "Research"];
  const instructions = new Map<string, { readonly text: string; readonly updatedAt: string }>([
    ["Studio", { text: "Goals\n- Ship the new price list", updatedAt: "2026-03-02T09:30:00Z" }],
  ]);

  registerGet("/.well-known/opennibbbot/environment", () => jsonResponse({ environmentId: "gallery" }));
  registerGet("/api/bots", () => jsonResponse({ bots: state.bots, groups, sections: teams }));
  registerGet("/api/team-map", () => jsonResponse(edges));

  const moveBots = (isMoved: (bot: Bot) => boolean, section: string | undefined) => {
    state.bots = state.bots.map((bot) => (isMoved(bot) ? { ...bot, section } : bot));
    for (const bot of state.bots) emitFrame({ kind: "bot", bot });
    emitFrame({ kind: "sections", sections: teams });
    return jsonResponse({ sections: teams, bots: state.bots });
  };
  registerPost("/api/sidebar-sections", async ({ body }) => {
    const { name, botIds } = (await body()) as { name: string; botIds: readonly string[] };
    teams = [...new Set([...teams, name])];
    return moveBots(({ id }) => botIds.includes(id), name);
  });
  registerPatch("/api/sidebar-sections", async ({ url, body }) => {
    const old = url.searchParams.get("section") ?? "";
    const { name } = (await body()) as { name: string };
    teams = teams.map((team) => (team === old ? name : team));
    return moveBots(({ section }) => teamOf(section) === old, name);
  });
  registerDelete("/api/sidebar-sections", ({ url }) => {
    const deleted = url.searchParams.get("section") ?? "";
    teams = teams.filter((team) => team !== deleted);
    return moveBots(({ section }) => teamOf(section) === deleted, undefined);
  });

  const teamIn = (url: URL) => url.searchParams.get("section") ?? "";
  const instructionsOf = (team: string) => ({ text: "", ...instructions.get(team), maxBytes: INSTRUCTIONS_LIMIT });
  registerGet("/api/section-context", ({ url }) => jsonResponse(instructionsOf(teamIn(url))));
  registerPut("/api/section-context", async ({ url, body }) => {
    const { text } = (await body()) as { text: string };
    instructions.set(teamIn(url), { text, updatedAt: new Date().toISOString() });
    return jsonResponse(instructionsOf(teamIn(url)));
  });
}
