import type { AgentEvent } from "@shared/runtime/events";
import type { RuntimeMessageInfo, RuntimePart, RuntimeToolPart } from "@shared/runtime/messages";
import { emitBotFrame } from "../bots/announce";
import { reloadBotSessions } from "../bots/thread-sessions";
import { rememberCloudTitle } from "../bots/thread-titles";
import { livePagesEnabled } from "../projection/project-thread";
import { toolCallOf } from "../projection/tool-call";
import type { LiveThread } from "../threads/live-threads";
import { noteAnswerFacts } from "./guards/answer-facts";
import { recordMemoryEdit } from "./guards/memory-edits";
import { noteSteeredElsewhere } from "./guards/own-computer";
import { checkRunaway } from "./guards/stop-runaway";
import { refreshSoon, syncLiveHistory } from "./history-sync";
import { announceSoon, publishSoon, publishThread } from "./publish";
import { CARD_ANSWERS } from "./requests/answer";
import { askPermission, askQuestion, forgetPermission, isOpenQuestion, noteQuestionCall } from "./requests/ask";
import { closeQuestion, closeRequest } from "./requests/open-requests";
import { rewindToMessage } from "./rewind";
import { emitRuntimeEvent } from "./runtime-frames";
import { noteRuntimeError } from "./send/refusals";
import { isMessageUnderWay } from "./send/send-trackers";
import { timersOf } from "./thread-timers";
import { beginTurn, doubtTurn, endTurn, turnState } from "./turn";
import { turnSignOf } from "./turn-signs";

/** Parts that nobody has introduced are read, together with those that follow. */
const READ_UNKNOWN_AFTER_MS = 150;
const READ_FOREIGN_AFTER_MS = 3000;

/** Takes in one thing that happened in the thread's agent runtime. */
export function handleRuntimeEvent(live: LiveThread, event: AgentEvent): void {
  if (isForeign(live, event)) {
    // The runtime may have gone over to another conversation.
    timersOf(live).once("read foreign", READ_FOREIGN_AFTER_MS, () => syncQuietly(live));
    return;
  }
  switch (event.type) {
    case "server.connected":
      live.conversation.beginHearing();
      doubtTurn(live);
      syncQuietly(live);
      break;
    case "session.status":
      if (event.properties.status.type === "idle") void noteIdle(live);
      else beginTurn(live);
      break;
    case "session.idle":
      void noteIdle(live);
      void reloadSessions(live);
      break;
    case "session.updated":
      if (rememberCloudTitle(live.bot, live.threadId, event.properties.info.title)) emitBotFrame(live.bot);
      break;
    case "session.error":
      noteRuntimeError(live, event.properties.error);
      break;
    case "message.updated":
      noteMessage(live, event.properties.info);
      break;
    case "message.removed":
      rewindToMessage(live, event.properties.messageID);
      break;
    case "message.part.updated":
      notePart(live, event.properties.part);
      break;
    case "message.part.delta":
      appendText(live, event.properties);
      break;
    case "permission.asked":
      void askPermission(live, event.properties);
      break;
    case "permission.replied":
      forgetPermission(event.properties.requestID);
      closeRequest(live, event.properties.requestID, CARD_ANSWERS[event.properties.reply]);
      break;
    case "question.asked":
      askQuestion(live, event.properties.id, event.properties.questions);
      break;
    case "question.replied":
    case "question.rejected":
      closeQuestion(live, event.properties.requestID);
      break;
    case "server.heartbeat":
    case "lsp.updated":
      break;
  }
}

function isForeign({ opencodeSessionId }: LiveThread, { properties }: AgentEvent): boolean {
  return "sessionID" in properties && opencodeSessionId !== undefined && properties.sessionID !== opencodeSessionId;
}

function syncQuietly(live: LiveThread): void {
  syncLiveHistory(live).catch(() => {});
}

/** The agent has nothing more to do, unless it speaks of the time before a message that is under way. */
async function noteIdle(live: LiveThread): Promise<void> {
  if (isMessageUnderWay(live)) return;
  const { messages } = live.conversation;
  // The last words may have got lost.
  if (turnSignOf(messages) !== "over") await syncLiveHistory(live).catch(() => {});
  if (isMessageUnderWay(live)) return;
  publishThread(live);
  const last = messages.at(-1)?.info;
  endTurn(live, { ok: !last?.error, ...(last && { turnId: last.id }) });
}

/** The platform has news of a thread after a turn: its title, and when it changed. */
async function reloadSessions(live: LiveThread): Promise<void> {
  await reloadBotSessions(live.bot).catch(() => {});
  announceSoon(live);
}

function noteMessage(live: LiveThread, envelope: RuntimeMessageInfo): void {
  const info = live.conversation.noteMessage(envelope)?.info;
  if (!info) return;
  publishSoon(live);
  if (info.role !== "assistant") return;
  if (info.time.completed === undefined) joinTurn(live);
  else {
    noteAnswerFacts(live);
    refreshSoon(live);
  }
  checkRunaway(live);
}

/** A page that comes in the middle of a turn has not heard of its beginning. */
function joinTurn(live: LiveThread): void {
  if (turnState(live) === "unknown") beginTurn(live);
}

function notePart(live: LiveThread, { id: itemId, messageID: turnId, ...part }: RuntimePart): void {
  const previous = live.conversation.notePart({ ...part, id: itemId, messageID: turnId });
  const message = live.conversation.find(turnId);
  const current = message?.parts.get(itemId);
  if (!message || !current) return;
  publishSoon(live);
  if (message.info.role === "user") void noteSteeredElsewhere(live, message);
  if (current.type === "tool") followTool(live, current, previous?.type === "tool" ? previous.state.status : undefined);
  if (current.type === "reasoning" && !previous) {
    emitRuntimeEvent(live.threadId, { type: "item.started", itemType: "reasoning", turnId, itemId });
  }
}

function followTool(live: LiveThread, part: RuntimeToolPart, before: RuntimeToolPart["state"]["status"] | undefined) {
  const { threadId, bot } = live;
  const { status } = part.state;
  if (isOpenQuestion(part)) noteQuestionCall(live, part);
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
}

function appendText(
  live: LiveThread,
  { messageID: turnId, partID: itemId, delta }: { messageID: string; partID: string; delta: string },
): void {
  const added = live.conversation.appendText(turnId, itemId, delta);
  if (!added) {
    timersOf(live).once("read unknown", READ_UNKNOWN_AFTER_MS, () => syncQuietly(live));
    return;
  }
  if (!added.words || live.conversation.find(turnId)?.info.role !== "assistant") return;
  publishSoon(live);
  const streamKind = added.type === "reasoning" ? "reasoning_text" : "assistant_text";
  emitRuntimeEvent(live.threadId, { type: "content.delta", streamKind, delta: added.words, turnId, itemId });
}
