import { copySectionStateToNewName } from "@/lib/bots/section-keys";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import type { AppState } from "./app-state";
import type { AppStore } from "./app-store";

export const TEAM_NAME_LENGTH = 60;

interface TeamsResponse {
  readonly sections: readonly string[];
  readonly bots: readonly Bot[];
}

/** Creates a team with the given bots. Rejects a name that another team has. */
export async function createTeam(store: AppStore, name: string, botIds: readonly string[]): Promise<void> {
  if (isTeamNameTaken(name, store.state())) throw new Error(translate("team.duplicate"));
  await addBotsToTeam(store, name, botIds);
}

/** Moves bots into a team, creating it if needed. Like the other team requests, it rejects with the backend's error. */
export async function addBotsToTeam(store: AppStore, name: string, botIds: readonly string[]): Promise<void> {
  applyResponse(store, await request("POST", undefined, { name, botIds }));
}

export async function removeBotFromTeam({ dispatch }: AppStore, botId: string): Promise<void> {
  const path = `/api/bots/${encodeURIComponent(botId)}`;
  const { bot } = await fetchLocalApi<{ readonly bot: Bot }>(path, { method: "PATCH", json: { section: null } });
  dispatch({ type: "botPatched", bot });
}

/** The question to ask before `renameTeam` merges the team into another one. Undefined if no other team has the name. */
export function teamMergeQuestion({ state }: AppStore, team: string, name: string) {
  if (name === team || !isTeamNameTaken(name, state())) return undefined;
  return {
    title: translate("team.moveTo", { name }),
    body: `${translate("team.duplicate")} ${translate("team.moveWarning")}`,
    confirmLabel: translate("team.move"),
  };
}

/** Renames a team. If another team already has the name, the backend merges the two: ask `teamMergeQuestion` first. */
export async function renameTeam(store: AppStore, team: string, name: string): Promise<void> {
  if (!isTeamNameTaken(name, store.state())) copySectionStateToNewName(team, name);
  applyResponse(store, await request("PATCH", team, { name }));
}

/** Deletes a team. Its bots remain, without a team. */
export async function deleteTeam(store: AppStore, team: string): Promise<void> {
  applyResponse(store, await request("DELETE", team));
}

function isTeamNameTaken(name: string, { sections, bots, groups }: AppState): boolean {
  return sections.includes(name) || [...bots, ...groups].some(({ section }) => section === name);
}

function request(method: string, team?: string, json?: object): Promise<TeamsResponse> {
  const query = team === undefined ? "" : `?${new URLSearchParams({ section: team })}`;
  return fetchLocalApi(`/api/sidebar-sections${query}`, { method, json });
}

/** Applies a response to the store. It lists all bots, so patch only those whose team changed. */
function applyResponse({ state, dispatch }: AppStore, { sections, bots }: TeamsResponse): void {
  const known = new Map(state().bots.map((bot) => [bot.id, bot.section]));
  for (const bot of bots) if (bot.section !== known.get(bot.id)) dispatch({ type: "botPatched", bot });
  dispatch({ type: "sections", sections });
}
