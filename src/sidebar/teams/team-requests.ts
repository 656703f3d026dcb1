import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import type { AppStore } from "@/store/app-store";

interface TeamsAnswer {
  readonly sections: readonly string[];
  readonly bots: readonly Bot[];
}

/** Moves bots into a team, which is made if there is none of that name. All of these fail with the reason. */
export async function fillTeam(store: AppStore, name: string, botIds: readonly string[]): Promise<void> {
  takeIn(store, await ask("POST", undefined, { name, botIds }));
}

export async function renameTeam(store: AppStore, team: string, name: string): Promise<void> {
  takeIn(store, await ask("PATCH", team, { name }));
}

/** Its bots stay, without a team. */
export async function deleteTeam(store: AppStore, team: string): Promise<void> {
  takeIn(store, await ask("DELETE", team));
}

function ask(method: string, team?: string, json?: object): Promise<TeamsAnswer> {
  const query = team === undefined ? "" : `?${new URLSearchParams({ section: team })}`;
  return fetchLocalApi(`/api/sidebar-sections${query}`, { method, json });
}

/** The answer names all bots; only those that have moved are news. */
function takeIn({ state, dispatch }: AppStore, { sections, bots }: TeamsAnswer): void {
  const known = new Map(state().bots.map((bot) => [bot.id, bot.section]));
  for (const bot of bots) if (bot.section !== known.get(bot.id)) dispatch({ type: "botPatched", bot });
  dispatch({ type: "sections", sections });
}
