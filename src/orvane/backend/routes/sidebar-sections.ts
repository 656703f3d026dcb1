import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerPatch, registerPost, registerPut } from "../router/router";
import { emitBotFrame } from "../runtime/bots/bot-events";
import type { BotRecord } from "../runtime/bots/bot-record";
import { ensureBotsLoaded } from "../runtime/bots/load-bots";
import { findBot, listBots } from "../runtime/bots/registry";
import { moveGroupChatsToTeam } from "../runtime/group-chats/manage-group-chats";
import { serializeBot } from "../runtime/serialize/serialize-bot";
import {
  botsOfTeam,
  emitTeamsFrame,
  moveToTeam,
  removeStoredTeam,
  renameStoredTeam,
  storeTeams,
  teamNames,
} from "../runtime/teams/teams";

/** Routes for the teams that group bots in the sidebar. */
export function registerSidebarSectionRoutes(): void {
  /** The order is not stored here: each window persists its own. This route only broadcasts it. */
  registerPut("/api/sidebar-sections", async ({ body }) => {
    await ensureBotsLoaded();
    const { sections } = await body();
    return teamsResponse(Array.isArray(sections) ? sections.filter((name) => typeof name === "string") : teamNames());
  });

  registerPost("/api/sidebar-sections", async ({ body }) => {
    await ensureBotsLoaded();
    const { name, botIds } = await body();
    const team = requireName(name);
    const ids = Array.isArray(botIds) ? botIds : [];
    storeTeams([team]);
    moveBotsToTeam(
      ids.flatMap((id) => (typeof id === "string" && findBot(id)) || []),
      team,
    );
    return teamsResponse();
  });

  registerPatch("/api/sidebar-sections", async ({ url, body }) => {
    await ensureBotsLoaded();
    const oldName = requireName(url.searchParams.get("section"));
    const newName = requireName((await body()).name);
    storeTeams([oldName]);
    moveBotsToTeam(botsOfTeam(oldName), newName);
    moveGroupChatsToTeam(oldName, newName);
    renameStoredTeam(oldName, newName);
    return teamsResponse();
  });

  registerDelete("/api/sidebar-sections", async ({ url }) => {
    await ensureBotsLoaded();
    const team = url.searchParams.get("section")?.trim() ?? "";
    if (team) {
      moveBotsToTeam(botsOfTeam(team), undefined);
      moveGroupChatsToTeam(team, undefined);
    }
    removeStoredTeam(team);
    return teamsResponse();
  });
}

function requireName(name: unknown): string {
  const team = typeof name === "string" ? name.trim() : "";
  if (!team) throw new HttpError("Name the team first");
  return team;
}

function moveBotsToTeam(bots: readonly BotRecord[], team: string | undefined): void {
  for (const bot of bots) {
    moveToTeam(bot, team);
    emitBotFrame(bot);
  }
}

function teamsResponse(sections = teamNames()): Response {
  emitTeamsFrame(sections);
  return jsonResponse({ sections, bots: listBots().map(serializeBot) });
}
