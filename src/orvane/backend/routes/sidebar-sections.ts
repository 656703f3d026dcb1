import { HttpError, jsonResponse } from "../router/responses";
import { registerDelete, registerPatch, registerPost, registerPut } from "../router/router";
import { emitBotFrame } from "../runtime/bots/announce";
import type { BotRecord } from "../runtime/bots/bot-record";
import { ensureBotsLoaded } from "../runtime/bots/load-bots";
import { findBot, listBots } from "../runtime/bots/registry";
import { serializeBot } from "../runtime/serialize/serialize-bot";
import {
  announceTeams,
  botsOfTeam,
  forgetTeam,
  keepTeams,
  moveToTeam,
  renameKeptTeam,
  teamNames,
} from "../runtime/teams/teams";

/** The teams that the sidebar groups bots under; `registerMiscRoutes` calls this in its place. */
export function registerSidebarSectionRoutes(): void {
  /** Each window keeps the order of its sidebar; this only tells all of them. */
  registerPut("/api/sidebar-sections", async ({ body }) => {
    await ensureBotsLoaded();
    const { sections } = await body();
    return answerTeams(Array.isArray(sections) ? sections.filter((name) => typeof name === "string") : teamNames());
  });

  registerPost("/api/sidebar-sections", async ({ body }) => {
    await ensureBotsLoaded();
    const { name, botIds } = await body();
    const team = requireName(name);
    const ids = Array.isArray(botIds) ? botIds : [];
    keepTeams([team]);
    moveAll(
      ids.flatMap((id) => (typeof id === "string" && findBot(id)) || []),
      team,
    );
    return answerTeams();
  });

  registerPatch("/api/sidebar-sections", async ({ url, body }) => {
    await ensureBotsLoaded();
    const oldName = requireName(url.searchParams.get("section"));
    const newName = requireName((await body()).name);
    keepTeams([oldName]);
    moveAll(botsOfTeam(oldName), newName);
    renameKeptTeam(oldName, newName);
    return answerTeams();
  });

  registerDelete("/api/sidebar-sections", async ({ url }) => {
    await ensureBotsLoaded();
    const team = url.searchParams.get("section")?.trim() ?? "";
    if (team) moveAll(botsOfTeam(team), undefined);
    forgetTeam(team);
    return answerTeams();
  });
}

function requireName(name: unknown): string {
  const team = typeof name === "string" ? name.trim() : "";
  if (!team) throw new HttpError("Name the team first");
  return team;
}

function moveAll(bots: readonly BotRecord[], team: string | undefined): void {
  for (const bot of bots) {
    moveToTeam(bot, team);
    emitBotFrame(bot);
  }
}

function answerTeams(sections = teamNames()): Response {
  announceTeams(sections);
  return jsonResponse({ sections, bots: listBots().map(serializeBot) });
}
