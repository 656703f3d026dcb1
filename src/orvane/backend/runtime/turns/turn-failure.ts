import type { RuntimeError } from "@shared/runtime/messages";
import { lastTurnMessage } from "@/lib/conversation/turn-reply";
import { unprefixedModelId } from "@/lib/models/model-id";
import { clearThreadModel } from "../preferences/thread-preferences";
import { runtimeErrorText } from "../projection/project-message";
import type { LiveThread } from "../threads/live-threads";
import { messagesWithoutSteers } from "../threads/messages-without-steers";
import { haltComputerAfterAbort } from "./effects/user-computer";
import { notifyFailure } from "./notify";
import { addRow } from "./publish";
import { closeAllRequests } from "./requests/open-requests";
import { addBlockedNote } from "./rule-note";
import { emitRuntimeEvent } from "./runtime-frames";
import { isMessageInFlight } from "./send/send-trackers";
import { endTurn, isTurnOpen } from "./turn";

const MODEL_UNAVAILABLE_PATTERN =
  /model.{0,40}(?:not found|unavailable|does not exist|not supported|is not available|retired|deprecated)|(?:unknown|no such|invalid) model/is;

/** The id of each thread's last message when the user was last notified of a failure. */
const lastNotified = new WeakMap<LiveThread, string>();

/** Ends the turn with an error row and a notification. Does nothing if the turn's end is already shown. */
export function failTurn(live: LiveThread, error: RuntimeError): void {
  const { bot, threadId } = live;
  const isStopped = error.name === "MessageAbortedError";
  if (isStopped) haltComputerAfterAbort(live);
  const isAlreadyShown = !isTurnOpen(live) && lastTurnMessage(bot.messages.get(threadId) ?? [])?.turnTerminal === true;
  if (isAlreadyShown) return;

  const message = error.data?.message || error.name || "The agent hit an error";
  const text = runtimeErrorText(error, threadId);
  const at = Date.now();
  const row = { id: `err:${at}`, role: "bot", kind: "text", text, at, turnTerminal: true } as const;
  // Add the row to the message that failed, not to one that the user has sent since. If that message has the same
  // error, the error is shown only once.
  addRow(live, row, messagesWithoutSteers(live).at(-1));
  emitRuntimeEvent(threadId, { type: "runtime.error", message });
  // Close the failed turn's requests even if an in-flight message keeps the bot busy.
  closeAllRequests(live);
  if (!isMessageInFlight(live)) endTurn(live, { ok: false });
  if (!isStopped) notifyFailedTurn(live, text);
  clearUnavailableModel(live, message);
}

/**
 * Notifies the user of a turn whose error the page has found in the bot's messages. Its event was missed, for example
 * because a routine's run failed while the page was connecting, or because the user was offline. Notifies only once,
 * even if the next turn ends without a reply.
 */
export function notifyMissedError(live: LiveThread, turnId: string): void {
  const error = live.conversation.find(turnId)?.info.error;
  if (!error || error.name === "MessageAbortedError" || lastNotified.get(live) === turnId) return;
  notifyFailedTurn(live, runtimeErrorText(error, live.threadId));
}

function notifyFailedTurn(live: LiveThread, text: string): void {
  lastNotified.set(live, live.conversation.messages.at(-1)?.info.id ?? "");
  notifyFailure(live, text);
}

/** Clears the thread's model if the error says that it is unavailable, since every further message would fail too. */
export function clearUnavailableModel(live: LiveThread, failure: string): void {
  if (!MODEL_UNAVAILABLE_PATTERN.test(failure)) return;
  const model = clearThreadModel(live.bot, live.threadId);
  if (model === null) return;
  addBlockedNote(live, {
    text: "ruleNote.modelGone",
    detail: "ruleNote.sendAgain",
    values: { model: unprefixedModelId(model), name: live.bot.project.name },
  });
}
