import { getLiveRecord, type LiveThread, takeInHistory } from "../threads/live-threads";
import { SharedRun } from "../threads/shared-run";
import { ensureRuntimeReady } from "./computer/ready-runtime";
import { noteAnswerFacts } from "./guards/answer-facts";
import { publishThread } from "./publish";
import { isOpenQuestion, noteQuestionCall } from "./requests/ask";
import { explainUnsent } from "./send/explain-unsent";
import { isMessageUnderWay } from "./send/send-trackers";
import { timersOf } from "./thread-timers";
import { beginTurn, doubtTurn, endTurn, turnState } from "./turn";
import { isBrokenOff, lastActivityAt, turnSignOf } from "./turn-signs";

const WHOLE_HISTORY = 200;
/** Enough for who has followed the thread since. */
const NEWEST_MESSAGES = 30;
const REFRESHES_AFTER_MS = 1500;

const runs = new WeakMap<LiveThread, SharedRun>();
/** Threads of which nothing can be missing but the newest messages. */
const followed = new WeakSet<LiveThread>();

/**
 * Reads the agent's own messages and takes over what is missing here: the way back to the truth after anything that
 * the event stream may have swallowed. Fails when the agent cannot be reached.
 */
export function syncLiveHistory(live: LiveThread): Promise<void> {
  const run = runs.get(live) ?? new SharedRun(() => readHistory(live));
  runs.set(live, run);
  return run.run();
}

/** Reads the history soon, once for all who ask. Failures are left to the next occasion. */
export function refreshSoon(live: LiveThread): void {
  timersOf(live).restart("refresh", REFRESHES_AFTER_MS, () => {
    syncLiveHistory(live).catch(() => {});
  });
}

/** Events may have been missed: the next reading takes in everything, also a turn that began unheard. */
export function noteMissedEvents(live: LiveThread): void {
  followed.delete(live);
  doubtTurn(live);
}

async function readHistory(live: LiveThread): Promise<void> {
  const { opencodeSessionId: sessionID } = await ensureRuntimeReady(live);
  const limit = followed.has(live) ? NEWEST_MESSAGES : WHOLE_HISTORY;
  const { data, error, response } = await live.handle.runtime.messages({ sessionID, limit });
  if (error) throw new Error(error.message, { cause: { status: response?.status } });
  if (getLiveRecord(live.threadId) !== live) return;
  followed.add(live);
  takeInHistory(live, data);
  publishThread(live);
  explainUnsent(live);
  noteAnswerFacts(live);
  for (const call of openQuestions(live)) noteQuestionCall(live, call);
  noteTurnSigns(live);
}

function openQuestions({ conversation }: LiveThread) {
  return conversation.messages
    .filter(({ info }) => info.role === "assistant" && info.time.completed === undefined)
    .flatMap(({ parts }) => [...parts.values()].filter(isOpenQuestion));
}

/** The messages tell of a turn's end as surely as an event does, and of a turn that this page has come into. */
function noteTurnSigns(live: LiveThread): void {
  const { messages } = live.conversation;
  const sign = turnSignOf(messages);
  const last = messages.at(-1)?.info;
  if (sign === "over") {
    if (!isMessageUnderWay(live)) endTurn(live, { ok: !last?.error, ...(last && { turnId: last.id }) });
  } else if (turnState(live) === "unknown" && !isBrokenOff(sign, Date.now() - lastActivityAt(messages))) {
    beginTurn(live);
  }
}
