import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";

/** The reason why a bot cannot be archived, or undefined if it can. */
export function archiveBlockedReason(bots: readonly Bot[], botId: string): string | undefined {
  const visible = bots.filter(({ hidden }) => !hidden);
  if (visible.find(({ id }) => id === botId)?.chiefOfStaff) return translate("sidebar.bot.archiveBlockedChief");
  return visible.length > 1 ? undefined : translate("sidebar.bot.archiveBlockedLast");
}

/** The reason why a whole team cannot be archived, or undefined if it can. */
export function archiveTeamBlockedReason(bots: readonly Bot[], team: string): string | undefined {
  const hasBotsLeft = bots.some(({ hidden, section }) => !hidden && section?.trim() !== team);
  return hasBotsLeft ? undefined : translate("sidebar.bot.archiveBlockedLast");
}
