import { botPreviewLine } from "@/lib/conversation/preview-line";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { shownMessages } from "@/lib/threads/shown-messages";

/** The second line of a bot's row, and the time of the message that it shows. */
export function botRowPreview(bot: Bot): { readonly text: string; readonly at?: number } {
  const last = shownMessages(bot).at(-1);
  if (last) return { text: botPreviewLine(bot), at: last.at };
  const about = (bot.title || bot.description).trim();
  const count = bot.tasks.filter(({ ownership }) => ownership !== "automated").length;
  return { text: about || (count > 1 ? translate("phone.threadCount", { count }) : "") };
}

export function unreadThreadIds({ tasks, threadId, unread }: Bot): readonly string[] {
  if (tasks.length === 0) return unread && threadId ? [threadId] : [];
  return tasks.filter((task) => task.unread ?? (unread && task.threadId === threadId)).map((task) => task.threadId);
}
