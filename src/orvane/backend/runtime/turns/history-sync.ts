import { ignored } from "@shared/errors/ignored";
import type { RuntimeMessage } from "@shared/runtime/messages";
import { keepInput, messageEditId } from "@/lib/drafts/kept-input";
import { MAX_LISTED_MESSAGES } from "@/orvane/sdk/runtime/runtime-client";
import { runningHistoryLoad, withMissedMessages } from "../history/thread-history";
import { getLiveRecord, type LiveThread, mergeHistory } from "../threads/live-threads";
import { SharedRun } from "../threads/shared-run";
import { ensureRuntimeReady } from "./computer/ready-runtime";
import { updateUsageAndModel } from "./effects/usage-and-model";
import { beginRunFromElsewhere } from "./effects/user-computer";
import { inferTurnState, looksRunning } from "./infer-turn-state";
import { emitThreadMessages } from "./publish";
import { isOpenQuestion, noteToolQuestion } from "./requests/ask";
import { restoreRequests } from "./requests/open-requests";
import { explainUnsentMessages } from "./send/explain-unsent";
import { isMessageInFlight } from "./send/send-trackers";
import { timersOf } from "./thread-timers";
import { beginTurn, endTurn, turnState } from "./turn";

const REFRESH_DELAY_MS = 1500;
/**
 * How long a new message, or the answer to a request, waits for the thread's history. With many photos, the history can
 * take minutes to load on a slow connection, and the user may close the app before.
 */
export const HISTORY_WAIT_MS = 3000;

const runs = new WeakMap<LiveThread, SharedRun>();

/**
 * Fetches the runtime's messages and merges them, which recovers anything that the event stream missed. Throws if the
 * agent is unreachable.
 */
export function syncLiveHistory(live: LiveThread): Promise<void> {
  const run = runs.get(live) ?? new SharedRun(() => fetchAndMergeHistory(live));
  runs.set(live, run);
  return run.run();
}

/** Schedules a debounced history sync. Errors are ignored; the next sync catches up. */
export function scheduleLiveRefresh(live: LiveThread): void {
  timersOf(live).restart("refresh", REFRESH_DELAY_MS, () => {
    syncLiveHistory(live).catch(ignored("the next event or poll synchronises again"));
  });
}

async function fetchAndMergeHistory(live: LiveThread): Promise<void> {
  const { opencodeSessionId: sessionID } = await ensureRuntimeReady(live);
  const loading = live.syncedUpTo === undefined ? runningHistoryLoad(live.bot, live.threadId) : undefined;
  await loading?.catch(ignored("the runtime has the messages, too"));
  const history = await fetchChangedMessages(live, sessionID);
  const complete = await withMissedMessages(live, history);
  if (getLiveRecord(live.threadId) !== live) return;
  mergeHistory(live, complete);
  continueEdits(live, history);
  restoreRequests(live, inferTurnState(live.conversation.messages) === "over");
  emitThreadMessages(live);
  explainUnsentMessages(live);
  updateUsageAndModel(live);
  for (const call of unansweredQuestions(live)) noteToolQuestion(live, call);
  applyInferredTurnState(live);
}

/**
 * Completes or discards edits that were interrupted because the page closed. If the agent still has the old version,
 * the edit is discarded: its text is still in the message's editor. Otherwise the new version will be sent, so the
 * editor closes.
 */
function continueEdits({ conversation }: LiveThread, history: readonly RuntimeMessage[]): void {
  for (const { row } of conversation.sent) {
    if (row.replaces === undefined) continue;
    if (history.some(({ info }) => info.id === row.replaces)) conversation.discardPendingUser(row.id);
    else keepInput(messageEditId(row.replaces), undefined);
  }
}

/**
 * Fetches the messages from the newest known reply on, because earlier ones no longer change. They may contain megabytes
 * of attached pictures, which would take minutes on a slow connection.
 */
async function fetchChangedMessages(live: LiveThread, sessionID: string): Promise<readonly RuntimeMessage[]> {
  const { messages, sent } = live.conversation;
  const hasInterruptedEdit = sent.some(({ row }) => row.replaces !== undefined); // `continueEdits` needs all messages
  const oldest = hasInterruptedEdit ? undefined : live.syncedUpTo;
  const index = messages.findLastIndex(({ info }) => info.id === oldest);
  // If the response does not reach back far enough, the thread has messages that this page does not know yet.
  for (let limit = index < 0 ? MAX_LISTED_MESSAGES : messages.length - index; ; limit *= 4) {
    const { data, error, response } = await live.handle.runtime.messages({ sessionID, limit });
    if (error) throw new Error(error.message, { cause: { status: response?.status } });
    if (limit >= MAX_LISTED_MESSAGES || data.some(({ info }) => info.id === oldest)) return data;
  }
}

function unansweredQuestions({ conversation }: LiveThread) {
  return conversation.messages
    .filter(({ info }) => info.role === "assistant" && info.time.completed === undefined)
    .flatMap(({ parts }) => [...parts.values()].filter(isOpenQuestion));
}

/** Derives the turn state from the messages: ends a finished turn, or joins one that was already running. */
function applyInferredTurnState(live: LiveThread): void {
  const { messages } = live.conversation;
  const last = messages.at(-1)?.info;
  if (inferTurnState(messages) === "over") {
    if (!isMessageInFlight(live)) endTurn(live, { ok: !last?.error, ...(last && { turnId: last.id }) });
  } else if (looksRunning(messages)) {
    if (turnState(live) === "unknown") beginTurn(live);
    const request = messages.findLast(({ info }) => info.role === "user");
    if (request) beginRunFromElsewhere(live, request);
  }
}
