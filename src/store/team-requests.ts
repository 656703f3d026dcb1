import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import type { AppStore } from "./app-store";

export const TEAM_NAME_LENGTH = 60;

interface TeamsResponse {
  readonly sections: readonly string[];
  readonly bots: readonly Bot[];
}

/** Moves bots into a team, creating it if needed. Like the other team requests, it rejects with the backend's error. */
export function addBotsToTeam(store: AppStore, name: string, botIds: readonly string[]): Promise<void> {
  return changeTeams(store, "POST", undefined, { name, botIds });
}

export async function removeBotFromTeam({ dispatch }: AppStore, botId: string): Promise<void> {
  const path = `/api/bots/${encodeURIComponent(botId)}`;
  const { bot } = await fetchLocalApi<{ readonly bot: Bot }>(path, { method: "PATCH", json: { section: null } });
  dispatch({ type: "botPatched", bot });
}

/** Deletes a team. Its bots remain, without a team. */
export function deleteTeam(store: AppStore, team: string): Promise<void> {
  return changeTeams(store, "DELETE", team);
}

/** Sends a change of the teams, and applies the response to the store. */
export async function changeTeams(
  { state, dispatch }: AppStore,
  method: string,
  team?: string,
  json?: object,
): Promise<void> {
  const query = team === undefined ? "" : `?${new URLSearchParams({ section: team })}`;
  const { sections, bots } = await fetchLocalApi<TeamsResponse>(`/api/sidebar-sections${query}`, { method, json });
  // The response lists all bots, so patch only those whose team changed.
  const known = new Map(state().bots.map((bot) => [bot.id, bot.section]));
  for (const bot of bots) if (bot.section !== known.get(bot.id)) dispatch({ type: "botPatched", bot });
  dispatch({ type: "sections", sections });
}
