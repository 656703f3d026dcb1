import type { RuntimeError } from "@shared/runtime/messages";
import { clearThreadModel } from "../preferences/thread-preferences";
import { runtimeErrorText } from "../projection/project-message";
import type { LiveThread } from "../threads/live-threads";
import { unprefixedModelId } from "../wording/model-names";
import { notifyThread } from "./notify";
import { addRow } from "./publish";
import { closeAllRequests } from "./requests/open-requests";
import { addRuleNote } from "./rule-note";
import { emitRuntimeEvent } from "./runtime-frames";
import { isMessageUnderWay } from "./send/send-trackers";
import { endTurn, isTurnOpen } from "./turn";

const MODEL_UNAVAILABLE_PATTERN =
  /model.{0,40}(?:not found|unavailable|does not exist|not supported|is not available|retired|deprecated)|(?:unknown|no such|invalid) model/is;

/** Ends the turn with what went wrong, in the thread and as a notification. A failure that was told is not told again. */
export function failTurn(live: LiveThread, error: RuntimeError): void {
  const { bot, threadId } = live;
  const isStopped = error.name === "MessageAbortedError";
  const isTold = !isTurnOpen(live) && bot.messages.get(threadId)?.at(-1)?.turnTerminal === true;
  if (isTold) return;

  const message = error.data?.message || error.name || "The agent hit an error";
  const text = runtimeErrorText(error, threadId);
  const at = Date.now();
  addRow(live, { id: `err:${at}`, role: "bot", kind: "text", text, at, turnTerminal: true });
  emitRuntimeEvent(threadId, { type: "runtime.error", message });
  // The next message keeps the bot at work, but what this turn asked for is over.
  closeAllRequests(live);
  if (!isMessageUnderWay(live)) endTurn(live, { ok: false });
  if (!isStopped) notifyThread(live, "turn-failed", `${bot.project.name} hit an error`, text);
  goBackToBotsModel(live, message);
}

/** Takes back the model chosen for the thread when that is what failed: it would fail every further message too. */
export function goBackToBotsModel(live: LiveThread, failure: string): void {
  if (!MODEL_UNAVAILABLE_PATTERN.test(failure)) return;
  const model = clearThreadModel(live.bot, live.threadId);
  if (model === null) return;
  addRuleNote(live, {
    kind: "blocked",
    text: `${unprefixedModelId(model)} couldn't run here, so this thread is back on ${live.bot.project.name}'s model`,
    detail: "Send your message again to carry on.",
  });
}
