import { ignored } from "@shared/errors/ignored";
import { plainPreview } from "@/lib/conversation/preview-line";
import { isCompaction, latestTurnReply } from "@/lib/conversation/turn-reply";
import { translate } from "@/lib/language/translate";
import { emitBotFrame, setThreadUnread } from "../../bots/bot-events";
import { botIdOf } from "../../bots/bot-record";
import { readBotPrefs } from "../../preferences/bot-preferences";
import { threadExecutionTarget } from "../../preferences/thread-preferences";
import { wasSentHere } from "../../projection/sent-texts";
import { isRoomReply } from "../../rooms/room-reply";
import { readComputerState } from "../../this-pc/local-computer";
import type { LiveThread } from "../../threads/live-threads";
import { notifyThread } from "../notify";
import { postUserMessage } from "../send/post-message";
import { wasStoppedByUser } from "../stopping";
import { openPlanNotice } from "./open-plan";

const lastNotifiedTurn = new WeakMap<LiveThread, string>();

/**
 * Notifies the user that the reply is ready, and marks the thread as unread, because the user may have left it during
 * the reply. Runs once per turn, although the end of a turn can be detected twice: a history sync may see it before the
 * event stream has delivered the start.
 */
export function notifyFinished(live: LiveThread, turnId: string | undefined): void {
  const { bot, threadId } = live;
  if (turnId !== undefined) {
    if (lastNotifiedTurn.get(live) === turnId) return;
    lastNotifiedTurn.set(live, turnId);
  }
  const rows = bot.messages.get(threadId) ?? [];
  if (isRoomReply(rows) || rows.slice(-1).some(isCompaction)) return;
  if (setThreadUnread(bot, threadId, true)) emitBotFrame(bot);
  const text = plainPreview(latestTurnReply(rows)?.text ?? "") || "The reply is ready.";
  notifyThread(live, "done", translate("notification.finished", { name: bot.project.name }), text);
}

/**
 * Prompts a bot to continue if it stopped with open plan steps and its `keepGoing` preference is on. Does nothing if
 * the user has stopped the bots' work on their own computer, because only the user may resume that. Resolves to whether
 * the bot continues.
 */
export async function keepGoingOnOpenPlan(live: LiveThread): Promise<boolean> {
  const { bot, threadId, conversation } = live;
  const mayGoOn = () => !wasStoppedByUser(threadId) && !bot.busy.has(threadId);
  if (!readBotPrefs(botIdOf(bot)).keepGoing || !mayGoOn()) return false;
  // A plan from before the user's latest message does not count, because the message may have ended it.
  const notice = openPlanNotice(conversation.messages, (text) => wasSentHere(threadId, text));
  if (!notice) return false;
  if (threadExecutionTarget(bot, threadId).target === "computer") {
    const state = await readComputerState().catch(ignored("a stopped computer refuses the work itself"));
    if (state?.halted || !mayGoOn()) return false;
  }
  console.info(`[orvane live] ${threadId}: the plan has open steps, asking the bot to keep going`);
  postUserMessage(bot, threadId, notice);
  return true;
}
