import { copySectionStateToNewName } from "@/lib/bots/section-keys";
import { translate } from "@/lib/language/translate";
import type { AppState } from "./app-state";
import type { AppStore } from "./app-store";
import { addBotsToTeam, changeTeams } from "./team-requests";

/** Creates a team with the given bots. Rejects a name that another team has. */
export async function createTeam(store: AppStore, name: string, botIds: readonly string[]): Promise<void> {
  if (isTeamNameTaken(name, store.state())) throw new Error(translate("team.duplicate"));
  await addBotsToTeam(store, name, botIds);
}

/**
 * The question to ask before `renameTeam` merges the team into another one. Undefined if no other team has the name.
 */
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
  await changeTeams(store, "PATCH", team, { name });
}

function isTeamNameTaken(name: string, { sections, bots, groups }: AppState): boolean {
  return sections.includes(name) || [...bots, ...groups].some(({ section }) => section === name);
}
