import { ignored } from "@shared/errors/ignored";
import type { AgentEvent } from "@shared/runtime/events";
import type { RuntimeMessageInfo, RuntimePart, RuntimeToolPart } from "@shared/runtime/messages";
import { emitBotFrame } from "../bots/bot-events";
import { reloadBotSessions } from "../bots/thread-sessions";
import { rememberCloudTitle } from "../bots/thread-titles";
import { livePagesEnabled } from "../projection/project-thread";
import { toolCallOf } from "../projection/tool-call";
import type { LiveThread } from "../threads/live-threads";
import { recordMemoryEdit } from "./effects/memory-edits";
import { refreshAfterOwnSetup } from "./effects/own-setup";
import { checkRunaway } from "./effects/stop-runaway";
import { updateUsageAndModel } from "./effects/usage-and-model";
import { beginRunFromElsewhere, noteSteeredElsewhere } from "./effects/user-computer";
import { scheduleLiveRefresh, syncLiveHistory } from "./history-sync";
import { inferTurnState } from "./infer-turn-state";
import { emitThreadMessages, scheduleBotFrame, scheduleThreadFlush } from "./publish";
import { CARD_ANSWERS } from "./requests/answer";
import { askPermission, isOpenQuestion, noteToolQuestion, showQuestion, stopSettling } from "./requests/ask";
import { closeQuestion, closeRequest, closeRequestsUnlessResent, markRequestResent } from "./requests/open-requests";
import { rewindToMessage } from "./rewind";
import { emitRuntimeEvent } from "./runtime-frames";
import { handleRuntimeError } from "./send/prompt-rejections";
import { isMessageInFlight } from "./send/send-trackers";
import { timersOf } from "./thread-timers";
import { beginTurn, endTurn, invalidateTurnState, notifyToolEnd, turnState } from "./turn";

/** Delay before the history sync that a delta for an unknown part triggers, so that a burst shares one sync. */
const READ_UNKNOWN_AFTER_MS = 150;
const READ_FOREIGN_AFTER_MS = 3000;
/** How many of the page's first events are logged. */
const LIVE_EVENT_TRACE_LIMIT = 40;

/** The statuses in which an agent is working. In any other status, it is idle. */
const WORKING_STATUSES: readonly string[] = ["busy", "retry"];

let tracedEvents = 0;

/** The threads whose agent has reported that it is idle, and nothing else since. */
const idle = new WeakSet<LiveThread>();

export function handleRuntimeEvent(live: LiveThread, event: AgentEvent): void {
  const sessionId = sessionIdOf(event);
  const { threadId, opencodeSessionId: wanted } = live;
  if (tracedEvents++ < LIVE_EVENT_TRACE_LIMIT) {
    console.info(`[orvane live] event ${event.type} sid=${sessionId ?? "-"} (want ${wanted ?? "-"})`);
  }
  if (sessionId !== undefined && wanted !== undefined && sessionId !== wanted) {
    // The runtime may have switched to another session; a sync picks that up.
    const isFirst = timersOf(live).startUnlessRunning("read foreign", READ_FOREIGN_AFTER_MS, () =>
      syncIgnoringErrors(live),
    );
    if (isFirst)
      console.info(`[orvane live] event for ${sessionId} while wanting ${wanted} on ${threadId} — re-syncing`);
    return;
  }
  switch (event.type) {
    case "server.connected":
      live.conversation.resetStreamingTexts();
      invalidateTurnState(live);
      closeRequestsUnlessResent(live);
      syncIgnoringErrors(live);
      break;
    case "session.status":
      if (WORKING_STATUSES.includes(event.properties.status.type)) {
        idle.delete(live);
        beginTurn(live);
      } else {
        void finishTurn(live);
      }
      break;
    case "session.idle":
      void finishTurn(live);
      void reloadSessions(live);
      break;
    case "session.updated":
      applySessionTitle(live, event.properties.info);
      break;
    case "session.error":
      handleRuntimeError(live, event.properties.error);
      break;
    case "message.updated":
      applyMessage(live, event.properties.info);
      break;
    case "message.removed":
      rewindToMessage(live, event.properties.messageID);
      break;
    case "message.part.updated":
      applyPart(live, event.properties.part);
      break;
    case "message.part.delta":
      if (event.properties.field === "text") appendText(live, event.properties);
      break;
    case "permission.asked":
      markRequestResent(live, event.properties.id);
      void askPermission(live, event.properties, () => syncLiveHistory(live));
      break;
    case "permission.replied":
      stopSettling(event.properties.requestID, event.properties.reply);
      closeRequest(live, event.properties.requestID, CARD_ANSWERS[event.properties.reply]);
      break;
    case "question.asked":
      markRequestResent(live, event.properties.id);
      void showQuestion(live, event.properties, () =>
        syncLiveHistory(live).catch(ignored("the question gets a card of its own")),
      );
      break;
    case "question.replied":
    case "question.rejected":
      stopSettling(event.properties.requestID);
      closeQuestion(live, event.properties.requestID);
      break;
    case "server.heartbeat":
    case "lsp.updated":
      break;
  }
}

/** The id of the session that an event belongs to. Some runtimes name it only in the event's record. */
function sessionIdOf({ type, properties }: AgentEvent): string | undefined {
  const outer = "sessionID" in properties ? properties.sessionID : undefined;
  if (type === "session.updated") return properties.info?.id ?? outer;
  if (type === "message.updated") return outer ?? properties.info?.sessionID;
  if (type === "message.part.updated") return outer ?? properties.part?.sessionID;
  return outer;
}

function applySessionTitle({ bot, threadId }: LiveThread, info: { id?: unknown; title?: unknown } | undefined): void {
  if (info?.id && typeof info.title === "string" && rememberCloudTitle(bot, threadId, info.title)) emitBotFrame(bot);
}

function syncIgnoringErrors(live: LiveThread): void {
  syncLiveHistory(live).catch(ignored("the next event synchronises again"));
}

/** Ends the turn when the agent goes idle. Ignored while a message is in flight, because the idle event predates it. */
async function finishTurn(live: LiveThread): Promise<void> {
  if (isMessageInFlight(live)) return;
  const { messages } = live.conversation;
  idle.add(live);
  // The agent is idle but the messages look unfinished, so the final events may have been missed.
  if (inferTurnState(messages) !== "over")
    await syncLiveHistory(live).catch(ignored("the turn ends with the known messages"));
  // Meanwhile, the agent may have started on a message that it received during the turn.
  if (!idle.has(live) || isMessageInFlight(live)) return;
  emitThreadMessages(live);
  const last = messages.at(-1)?.info;
  endTurn(live, { ok: !last?.error, ...(last && { turnId: last.id }) });
}

/** Reloads the sessions after a turn to pick up the thread's new title and `updated_at`. */
async function reloadSessions(live: LiveThread): Promise<void> {
  await reloadBotSessions(live.bot).catch(ignored("the known threads stay"));
  scheduleBotFrame(live);
}

function applyMessage(live: LiveThread, envelope: RuntimeMessageInfo): void {
  const info = live.conversation.upsertRuntimeMessage(envelope)?.info;
  if (!info) return;
  scheduleThreadFlush(live);
  if (info.role !== "assistant") return;
  if (info.time.completed === undefined) beginTurnIfMissed(live);
  else {
    updateUsageAndModel(live);
    scheduleLiveRefresh(live);
  }
  checkRunaway(live);
}

/** Starts the turn locally if this page connected mid-turn and missed its start. */
function beginTurnIfMissed(live: LiveThread): void {
  if (turnState(live) === "unknown") beginTurn(live);
}

function applyPart(live: LiveThread, { id: itemId, messageID: turnId, ...part }: RuntimePart): void {
  const previous = live.conversation.upsertPart({ ...part, id: itemId, messageID: turnId });
  const message = live.conversation.find(turnId);
  const current = message?.parts.get(itemId);
  if (!message || !current) return;
  scheduleThreadFlush(live);
  if (message.info.role === "user") {
    beginRunFromElsewhere(live, message);
    void noteSteeredElsewhere(live, message);
  }
  if (current.type === "tool")
    handleToolProgress(live, current, previous?.type === "tool" ? previous.state.status : undefined);
  if (current.type === "reasoning" && !previous) {
    emitRuntimeEvent(live.threadId, { type: "item.started", itemType: "reasoning", turnId, itemId });
  }
}

function handleToolProgress(
  live: LiveThread,
  part: RuntimeToolPart,
  before: RuntimeToolPart["state"]["status"] | undefined,
) {
  const { threadId, bot } = live;
  const { status } = part.state;
  if (isOpenQuestion(part)) noteToolQuestion(live, part);
  if (status === before || status === "pending") return;
  const item = { itemType: "tool", turnId: part.messageID, itemId: part.id } as const;
  if (status === "running") {
    const showsPages = livePagesEnabled(bot.project);
    const { summary, input } = toolCallOf(part, { threadId, showsPages, previewAddress: () => null });
    emitRuntimeEvent(threadId, { type: "item.started", ...item, title: part.tool, summary, input });
    return;
  }
  const { output, error } = part.state;
  const ok = status === "completed";
  emitRuntimeEvent(threadId, { type: "item.completed", ...item, ok, output: ok ? output : (error ?? output) });
  recordMemoryEdit(live, part);
  refreshAfterOwnSetup(live, part);
  notifyToolEnd(live, part);
}

function appendText(
  live: LiveThread,
  { messageID: turnId, partID: itemId, delta }: { messageID: string; partID: string; delta: string },
): void {
  const added = live.conversation.appendText(turnId, itemId, delta);
  if (!added) {
    timersOf(live).startUnlessRunning("read unknown", READ_UNKNOWN_AFTER_MS, () => syncIgnoringErrors(live));
    return;
  }
  if (!added.words || live.conversation.find(turnId)?.info.role !== "assistant") return;
  scheduleThreadFlush(live);
  const streamKind = added.type === "reasoning" ? "reasoning_text" : "assistant_text";
  emitRuntimeEvent(live.threadId, { type: "content.delta", streamKind, delta: added.words, turnId, itemId });
}
