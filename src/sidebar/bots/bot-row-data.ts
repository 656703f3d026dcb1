import { botPreviewLine } from "@/lib/conversation/preview-line";
import { currentStep } from "@/lib/conversation/turn-reply";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";
import { type Presence, presenceLabel } from "@/lib/threads/presence";
import { shownMessages } from "@/lib/threads/shown-messages";
import { botPresence } from "@/lib/threads/thread-entries";
import { currentActivityLabel } from "@/lib/tools/current-activity";
import type { AppState } from "@/store";
import { ownsThread } from "@/store/app-state";
import { avatarBotOf, botFaceActivity, botFaceExpression } from "@/ui/bot-face";
import { matchesBotName, matchesThread } from "../search";

/** Selects everything that a bot's row displays. The row re-renders only when this data changes. */
export function botRowData(state: AppState, botId: string, query: string) {
  const { bots, selectedId, activeView, pendingQueued, deletingBots, mascotMotion, revealThread } = state;
  const bot = bots.find(({ id }) => id === botId);
  if (!bot) return undefined;
  const messages = shownMessages(bot);
  const presence = botPresence(bot, pendingQueued);
  const isSelected = activeView === "chat" && selectedId === botId;
  const isDeleting = deletingBots[botId] === true;
  return {
    bot: avatarBotOf(bot),
    title: bot.title.trim(),
    isPinned: bot.pinned === true,
    isChief: bot.chiefOfStaff === true,
    isUnread: bot.unread,
    isSelected,
    isDeleting,
    presence,
    expression: botFaceExpression(bot, presence),
    activity: botFaceActivity(bot, presence),
    status: isDeleting ? translate("sidebar.bot.deletingRow") : statusLine(bot, presence, messages),
    lastMessageAt: isSelected ? messages.at(-1)?.at : undefined,
    motion: isSelected && mascotMotion?.botId === botId ? mascotMotion : undefined,
    /** Whether the search matches the bot's name or threads, rather than only its preview line. */
    isFoundWithin: query !== "" && (matchesBotName(bot, query) || matchesThread(bot, query)),
    revealed: revealThread && ownsThread(bot, revealThread.threadId) ? revealThread.nonce : undefined,
  };
}

function statusLine(bot: Bot, presence: Presence, messages: readonly ChatMessage[]): string {
  switch (presence) {
    case "waiting":
      return translate("sidebar.preview.waiting");
    case "working":
      // The current step is only known for the bot's current thread.
      return bot.busy ? currentActivityLabel(currentStep(messages)) : translate("sidebar.preview.working");
    case "queued":
      return translate("task.queued");
    default:
      return botPreviewLine(bot);
  }
}

export type BotRowData = NonNullable<ReturnType<typeof botRowData>>;

/** The row's accessible name. */
export function rowLabel({ bot: { name }, isDeleting, isUnread, presence }: BotRowData): string {
  if (isDeleting) return translate("sidebar.bot.deletingAria", { name });
  const state = presence !== "ready" && presenceLabel(presence);
  return [name, state, isUnread && translate("task.unread")].filter(Boolean).join(" · ");
}
