import { translate } from "@/lib/language/translate";
import type { ThreadNotification } from "@/lib/records/notification";
import { emitFrame } from "../../events/page-events";
import { botIdOf } from "../bots/bot-record";
import { findRoomSeat } from "../group-chats/group-chat-list";
import { readBotPrefs } from "../preferences/bot-preferences";
import type { LiveThread } from "../threads/live-threads";

const MAX_BODY_LENGTH = 200;

/** Emits a user notification for a thread, unless the bot's notifications are off. */
export function notifyThread(
  { bot, threadId }: Pick<LiveThread, "bot" | "threadId">,
  kind: ThreadNotification["kind"],
  title: string,
  text: string,
): void {
  const { notifications, avatarUrl } = readBotPrefs(botIdOf(bot));
  if (notifications === false) return;
  const body = text.replace(/\s+/g, " ").trim().slice(0, MAX_BODY_LENGTH);
  const { name: botName } = bot.project;
  const notification = {
    kind,
    botId: botIdOf(bot),
    botName,
    threadId: findRoomSeat(threadId)?.thread.threadId ?? threadId, // a room's seat is shown as the room's thread
    title,
    body,
    ...(avatarUrl && { avatarUrl }),
  };
  emitFrame({ kind: "notify", notification });
}

/** Notifies the user that a bot's work has failed, or that a message did not reach the bot. */
export function notifyFailure(thread: Pick<LiveThread, "bot" | "threadId">, reason: string): void {
  notifyThread(thread, "turn-failed", translate("notification.failed", { name: thread.bot.project.name }), reason);
}
