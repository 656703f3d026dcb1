import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { type NoticeContent, reportOutcome } from "@/lib/notices/notices";
import type { Bot } from "@/lib/records/bot";
import type { AppStore } from "@/store/app-store";
import { rememberOpenView } from "@/store/open-view";
import { deleteTeam } from "@/store/team-requests";
import { archiveBlockedReason } from "./archivable-bot";

/** How long the result of a sidebar action shows. */
const SHOWN_MS = 5000;

/** Archives a bot on all devices. Does nothing if the bot can no longer be archived. */
export async function archiveBot(store: AppStore, botId: string): Promise<NoticeContent | undefined> {
  const bots = visibleBots(store);
  const bot = bots.find(({ id }) => id === botId);
  if (!bot || archiveBlockedReason(bots, botId)) return undefined;
  await setBotHidden(store, botId, true);
  selectAnotherIfArchived(store);
  const undo = { label: translate("common.undo"), run: () => reportOutcome(restoreBot(store, bot)) };
  return { text: translate("sidebar.bot.archived", { name: bot.name }), action: undo, shownMs: SHOWN_MS };
}

/** Restores an archived bot, and selects it unless the user has opened something else in the meantime. */
export async function restoreBot(store: AppStore, { id, name }: Pick<Bot, "id" | "name">): Promise<NoticeContent> {
  const isStillHere = rememberOpenView(store);
  await setBotHidden(store, id, false);
  if (isStillHere()) store.dispatch({ type: "select", id });
  return { text: translate("sidebar.archived.restored", { name }), shownMs: SHOWN_MS };
}

/** Restores several bots and selects the first. Rejects with the first error; bots already restored stay restored. */
export async function restoreBots(store: AppStore, bots: readonly Bot[]): Promise<NoticeContent> {
  const isStillHere = rememberOpenView(store);
  await Promise.all(bots.map(({ id }) => setBotHidden(store, id, false)));
  const [first] = bots;
  if (first && isStillHere()) store.dispatch({ type: "select", id: first.id });
  const count = bots.length;
  return {
    text:
      count === 1 ? translate("sidebar.archived.restoredOne") : translate("sidebar.archived.restoredMany", { count }),
    shownMs: SHOWN_MS,
  };
}

/** A team's group chats and non-archived bots. */
export function teamMembers({ bots, groups }: Pick<ReturnType<AppStore["state"]>, "bots" | "groups">, team: string) {
  const isMember = ({ section }: { readonly section?: string }) => section?.trim() === team;
  return { bots: bots.filter((bot) => !bot.hidden && isMember(bot)), groups: groups.filter(isMember) };
}

/**
 * Deletes the team's group chats, archives its bots, then deletes the team. If a step fails, earlier steps are not
 * rolled back.
 */
export async function archiveTeamSection(store: AppStore, team: string): Promise<NoticeContent> {
  const { bots, groups } = teamMembers(store.state(), team);
  try {
    for (const { id: groupId } of groups) {
      await fetchLocalApi(`/api/groups/${encodeURIComponent(groupId)}`, { method: "DELETE" });
      store.dispatch({ type: "groupDeleted", groupId });
    }
    for (const { id } of bots) await setBotHidden(store, id, true);
    await deleteTeam(store, team);
  } finally {
    selectAnotherIfArchived(store, team);
  }
  return { text: translate("sidebar.section.archived", { name: team }), shownMs: SHOWN_MS };
}

async function setBotHidden(store: AppStore, botId: string, hidden: boolean): Promise<void> {
  const path = `/api/bots/${encodeURIComponent(botId)}`;
  const { bot } = await fetchLocalApi<{ bot: Bot }>(path, { method: "PATCH", json: { hidden } });
  store.dispatch({ type: "botPatched", bot });
}

/** Selects another bot if the selected conversation is gone, preferring one outside the team being archived. */
function selectAnotherIfArchived(store: AppStore, team?: string): void {
  const { selectedId, groups } = store.state();
  const left = visibleBots(store);
  if ([...left, ...groups].some(({ id }) => id === selectedId)) return;
  const next = left.find(({ section }) => team === undefined || section?.trim() !== team) ?? left[0];
  if (next) store.dispatch({ type: "select", id: next.id });
}

function visibleBots(store: AppStore): readonly Bot[] {
  return store.state().bots.filter(({ hidden }) => !hidden);
}
