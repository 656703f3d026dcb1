import { botPreviewLine } from "@/lib/conversation/preview-line";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";
import { type Presence, presenceLabel } from "@/lib/threads/presence";
import { shownMessages } from "@/lib/threads/shown-messages";
import { botPresence } from "@/lib/threads/thread-entries";
import { currentActivityLabel } from "@/lib/tools/current-activity";
import type { AppState } from "@/store";
import { holdsThread } from "@/store/app-state";
import { findsThread, isBotNamed } from "../search";
import { expressionOf, pictureOf } from "./bot-face";

/** All that a bot's row says. The row is drawn again only when some of it changes. */
export function botRowFacts(state: AppState, botId: string, query: string) {
  const { bots, selectedId, activeView, pendingQueued, deletingBots, mascotMotion, revealThread } = state;
  const bot = bots.find(({ id }) => id === botId);
  if (!bot) return undefined;
  const messages = shownMessages(bot);
  const presence = botPresence(bot, pendingQueued);
  const isSelected = activeView === "chat" && selectedId === botId;
  const isDeleting = deletingBots[botId] === true;
  return {
    bot: pictureOf(bot),
    title: bot.title.trim(),
    isPinned: bot.pinned === true,
    isChief: bot.chiefOfStaff === true,
    isUnread: bot.unread,
    isSelected,
    isDeleting,
    presence,
    expression: expressionOf(bot, presence),
    status: isDeleting ? translate("sidebar.bot.deletingRow") : statusOf(bot, presence, messages.at(-1)),
    saidAt: isSelected ? messages.at(-1)?.at : undefined,
    motion: isSelected && mascotMotion?.botId === botId ? mascotMotion : undefined,
    /** The search leads to its threads, and not just to what was said last. */
    isFoundWithin: query !== "" && (isBotNamed(bot, query) || findsThread(bot, query)),
    revealed: revealThread && holdsThread(bot, revealThread.threadId) ? revealThread.nonce : undefined,
  };
}

function statusOf(bot: Bot, presence: Presence, lastMessage: ChatMessage | undefined): string {
  switch (presence) {
    case "waiting":
      return translate("sidebar.preview.waiting");
    case "working":
      // What another thread is at is not known here.
      return bot.busy ? currentActivityLabel(lastMessage) : translate("sidebar.preview.working");
    case "queued":
      return translate("task.queued");
    default:
      return botPreviewLine(bot);
  }
}

export type BotRowFacts = NonNullable<ReturnType<typeof botRowFacts>>;

/** The row in words, for who does not see it. */
export function rowLabel({ bot: { name }, isDeleting, isUnread, presence }: BotRowFacts): string {
  if (isDeleting) return translate("sidebar.bot.deletingAria", { name });
  const state = presence !== "ready" && presenceLabel(presence);
  return [name, state, isUnread && translate("task.unread")].filter(Boolean).join(" · ");
}
