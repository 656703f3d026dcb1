import { ignored } from "@shared/errors/ignored";
import { isWrittenElsewhere } from "@shared/this-pc/place-note";
import { extractAttachmentTags } from "@/lib/attachments/attachment-tags";
import { withoutPromptMarks } from "@/lib/attachments/paste";
import { translate } from "@/lib/language/translate";
import { showError } from "@/lib/notices/notices";
import { threadExecutionTarget } from "../../preferences/thread-preferences";
import { wasSentHere } from "../../projection/sent-texts";
import { type ComputerState, localComputerBridge, readComputerState } from "../../this-pc/local-computer";
import { beginRun } from "../../this-pc/runs";
import type { KnownMessage } from "../../threads/known-message";
import type { LiveThread } from "../../threads/live-threads";
import { matchPendingUserMessage, visibleText } from "../../threads/pending-messages";
import { notifyThread } from "../notify";
import { isMessageInFlight } from "../send/send-trackers";
import { markStoppedByUser } from "../stopping";
import { timersOf } from "../thread-timers";
import { isTurnOpen } from "../turn";
import { isOpenPlanNotice } from "./open-plan";

const HALTED_AFTER_MS = 2500;

/** Ids of the messages that already triggered a notification. */
const notified = new Set<string>();

/** Ids of handled messages from other devices. The event stream and the history sync can both deliver a message. */
const begun = new Set<string>();

/**
 * After a short delay, halts what an aborted turn left running on the user's own computer, unless a new turn has
 * started.
 */
export function haltComputerAfterAbort(live: LiveThread): void {
  const computer = localComputerBridge();
  if (!computer || !worksOnUserComputer(live)) return;
  timersOf(live).startUnlessRunning("halt", HALTED_AFTER_MS, () => {
    if (isTurnOpen(live) || isMessageInFlight(live)) return;
    markStoppedByUser(live.threadId);
    computer
      .halt("Stopped (the turn was aborted)", live.threadId)
      .catch((error) => showError(error, { title: "This computer may still work on a stopped task" }));
  });
}

/** Notifies the user at this computer when a bot that is working on it receives a message from another device. */
export async function noteSteeredElsewhere(live: LiveThread, message: KnownMessage): Promise<void> {
  const text = visibleText(message);
  const isSteer = message.info.role === "user" && isTurnOpen(live) && text !== "" && !wasSentHere(live.threadId, text);
  if (!isSteer || !worksOnUserComputer(live) || notified.has(message.info.id)) return;
  notified.add(message.info.id);
  if (!(await readStateIfHere(live).catch(ignored("the thread shows the message anyway")))) return;
  const body = withoutPromptMarks(extractAttachmentTags(text).display);
  notifyThread(live, "steered", translate("notification.steered", { name: live.bot.project.name }), body);
}

/**
 * Starts or continues a run on this computer when the user sends a message from another device. If the user had stopped
 * the thread here, this allows the bot to use the computer again.
 */
export function beginRunFromElsewhere(live: LiveThread, message: KnownMessage): void {
  if (visibleText(message) === "" || !worksOnUserComputer(live) || begun.has(message.info.id)) return;
  if (isSentHere(live, message)) return;
  // After a reload, the page finds the latest message again. The user may have stopped the bot since.
  if (message.info.time.created < performance.timeOrigin) return;
  begun.add(message.info.id);
  resumeForUser(live, message)
    .then(() => beginRun(live))
    .catch(ignored("the bot learns that the thread is stopped"));
}

/**
 * Resumes this computer if the user had stopped all bots on it, as a message from here does. A routine, a webhook,
 * another bot or the automatic message about an open plan must not end that stop.
 */
async function resumeForUser(live: LiveThread, message: KnownMessage): Promise<void> {
  const isByUser = [...message.parts.values()].some(
    (part) => part.type === "text" && part.synthetic && isWrittenElsewhere(part.text),
  );
  if (!isByUser || isOpenPlanNotice(message)) return;
  const state = await readStateIfHere(live);
  // The page may learn of the message only after the user has stopped the bot that works on it.
  if (state?.halted && message.info.time.created > state.haltedAt) await localComputerBridge()?.resume();
}

/** Whether the message itself was sent from this page. Its text is not enough: Retry on a phone sends it again. */
function isSentHere(live: LiveThread, message: KnownMessage): boolean {
  if (!wasSentHere(live.threadId, visibleText(message))) return false;
  matchPendingUserMessage(live);
  return live.conversation.find(message.info.id)?.shownNumber !== undefined;
}

/** This computer's state; undefined if the thread works elsewhere. */
async function readStateIfHere({ bot, threadId }: LiveThread): Promise<ComputerState | undefined> {
  const place = threadExecutionTarget(bot, threadId);
  const state = await readComputerState();
  return place.target === "computer" && state?.deviceId === place.deviceId ? state : undefined;
}

function worksOnUserComputer({ bot, threadId }: LiveThread): boolean {
  return threadExecutionTarget(bot, threadId).target === "computer";
}
