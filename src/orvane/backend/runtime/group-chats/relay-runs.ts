import { roomRunSchema } from "@shared/rooms/relay";
import { z } from "zod";
import type { TextMessage } from "@/lib/records/message";
import { cloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { cloudApi } from "../../platform/cloud-api";
import { applyRoomRun, markThreadRelayed, nextRunNumber } from "./apply-run";
import { forgetAllRuns, threadsWithActiveRun } from "./group-chat-activity";
import { findRoomThread, listRooms } from "./group-chat-list";
import type { RoomThread } from "./group-chat-records";
import { hasLocalRound } from "./local-turns";
import { forgetOpenRounds } from "./open-rounds";
import { emitGroupFrame, emitRoomMessages } from "./publish";
import { isRelayPaused, isRelayUnavailableError, pauseRelay, roomRunPath } from "./relay";
import { connectToSeats, loadRoomSeatHistories } from "./seats";
import { addWaitingMessage, removeRelayedFromWaiting } from "./waiting-messages";

/*
 * Each thread has one run at the relay. This page polls the active runs, all in one request, until none is left. For
 * example, the user writes "Good morning" to Ada and Bea:
 * 1. The relay's response to the message contains the run: Ada is speaking, and Bea is queued.
 * 2. Ada's own session reports the end of her turn. The next poll then comes early, and finds Bea speaking.
 * 3. The poll after Bea's turn finds nobody speaking or queued. The run is no longer active, and polling ends.
 */

const POLL_EVERY_MS = 3000;
/** How long the relay takes to notice that a bot has finished its turn. */
const NEXT_SPEAKER_MS = 200;
const REFRESH_LIMIT = 50;

const runResponse = z.object({ run: roomRunSchema });
const runsResponse = z.object({ runs: z.array(roomRunSchema) });

/** Ends the pause before the next poll. Defined while polling is in progress. */
let endPause: (() => void) | undefined;
/**
 * The ids of threads with a message whose response was lost. The relay may have received it, so the next poll includes
 * them, even without an active run.
 */
const unconfirmedThreads = new Set<string>();

interface AcceptedMessage {
  readonly message: TextMessage;
  /** The number of bots that will answer the message. */
  readonly responderCount: number;
  /** Whether the user has pressed Stop since the message was sent. */
  readonly isStopped: boolean;
}

/** Follows the run that answers a message. `response` is the relay's response to that message. */
export function followAcceptedMessage(
  threadId: string,
  { message, responderCount, isStopped }: AcceptedMessage,
  response: unknown,
): void {
  markThreadRelayed(threadId);
  // Keep the round of an earlier message with files. This page runs that round after the relay's run, and a reload must
  // not lose it.
  if (!hasLocalRound(findRoomThread(threadId)?.room.id ?? "")) forgetOpenRounds([threadId]);
  const { run } = runResponse.safeParse(response).data ?? {};
  // Do not await this. It loads the bots' replies, and the user's next message waits for the response to this message.
  void (run ? applyRoomRun(threadId, run, { sentId: message.id }) : refreshRoomRuns([threadId]));
  // Mark the message as waiting only after the run was applied, which can remove waiting messages. If the user has
  // pressed Stop meanwhile, that Stop runs again now, and returns the message to the composer.
  if (isStopped || (run?.speaking && run.queued.length >= responderCount)) {
    addWaitingMessage({ threadId, message, isRelayed: true });
  }
  void pollRoomRuns();
}

/** Looks for answers to a message that the relay may have received although its response was lost. */
export function followUnconfirmedMessage(threadId: string): void {
  unconfirmedThreads.add(threadId);
  void pollRoomRuns();
}

/** Stops the relay's run of a thread. Throws if the relay refuses. */
export async function interruptRoomRun(threadId: string): Promise<void> {
  try {
    const response = await cloudApi.post(`${roomRunPath(threadId)}/interrupt`);
    // Do not await this: it loads the bots' replies, and the caller aborts the speaking bot only after this function
    // has returned.
    void applyRoomRun(threadId, runResponse.parse(response).run, { isStop: true });
  } catch (error) {
    if (!isRelayUnavailableError(error)) throw error;
    pauseRelay();
  }
}

/** Fetches the runs of the given threads, by default of all threads that use the relay. Never rejects. */
export async function refreshRoomRuns(threadIds = relayedThreads()): Promise<void> {
  if (threadIds.length === 0 || cloudRoomsEnabled() || isRelayPaused()) return;
  try {
    await fetchAndApplyRuns(threadIds.slice(0, REFRESH_LIMIT));
    void pollRoomRuns();
  } catch (error) {
    if (isRelayUnavailableError(error)) pauseRelay();
  }
}

/** Fetches the runs early. Call it when a seat's turn has ended, because the next bot may already be speaking. */
export function pollRunsEarly(): void {
  setTimeout(() => endPause?.(), NEXT_SPEAKER_MS);
}

/** Polls the active runs until they end. Does nothing if polling is already in progress. */
async function pollRoomRuns(): Promise<void> {
  if (endPause) return;
  for (;;) {
    await new Promise<void>((resolve) => {
      endPause = resolve;
      setTimeout(resolve, POLL_EVERY_MS);
    });
    const threadIds = [...new Set([...threadsWithActiveRun(), ...unconfirmedThreads])].filter(findRoomThread);
    if (threadIds.length === 0) break;
    const failure = await fetchAndApplyRuns(threadIds).catch((error: unknown) => error);
    if (isRelayUnavailableError(failure)) {
      followSeatsInstead(threadIds);
      break;
    }
    // Any other failure is temporary, so poll again.
  }
  endPause = undefined;
}

/** Gives up the runs, which can no longer be read. The bots continue, and their own sessions provide the replies. */
function followSeatsInstead(threadIds: readonly string[]): void {
  pauseRelay();
  forgetAllRuns();
  unconfirmedThreads.clear();
  for (const threadId of threadIds) {
    removeRelayedFromWaiting(threadId);
    connectToSeats(threadId);
  }
  for (const { id } of listRooms()) emitGroupFrame(id);
}

async function fetchAndApplyRuns(threadIds: readonly string[]): Promise<void> {
  const number = nextRunNumber();
  const response = await cloudApi.get(`/me/room-runs?${new URLSearchParams({ threads: threadIds.join(",") })}`);
  const { runs } = runsResponse.parse(response);
  const unconfirmed = threadIds.filter((threadId) => unconfirmedThreads.delete(threadId));
  await Promise.all(runs.map((run) => applyRoomRun(run.thread_id, run, { number })));
  for (const threadId of unconfirmed) {
    await loadRoomSeatHistories(threadId, { force: true }); // the bots may have answered before this first poll
    emitRoomMessages(threadId);
  }
}

/** The threads that use the relay, the last used first. */
function relayedThreads(): readonly string[] {
  const threads = listRooms().flatMap((room) => room.threads.filter(({ relay }) => relay === "server"));
  const lastUse = ({ userMessages, createdAt }: RoomThread) => userMessages.at(-1)?.at ?? createdAt;
  return threads.toSorted((one, other) => lastUse(other) - lastUse(one)).map(({ threadId }) => threadId);
}
