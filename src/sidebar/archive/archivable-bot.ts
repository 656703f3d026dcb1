import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";

/** Why a bot has to stay in the list; nothing when it can be archived. */
export function archiveObstacle(bots: readonly Bot[], botId: string): string | undefined {
  const visible = bots.filter(({ hidden }) => !hidden);
  if (visible.find(({ id }) => id === botId)?.chiefOfStaff) return translate("sidebar.bot.archiveBlockedChief");
  return visible.length > 1 ? undefined : translate("sidebar.bot.archiveBlockedLast");
}

/** The same for all bots of a team at once. */
export function archiveTeamObstacle(bots: readonly Bot[], team: string): string | undefined {
  const isLeft = bots.some(({ hidden, section }) => !hidden && section?.trim() !== team);
  return isLeft ? undefined : translate("sidebar.bot.archiveBlockedLast");
}
