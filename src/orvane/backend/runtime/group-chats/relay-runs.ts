import { type RoomRun, roomRunSchema } from "@shared/rooms/relay";
import { isSameValue } from "@shared/values/same-value";
import { z } from "zod";
import type { TextMessage } from "@/lib/records/message";
import { cloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { cloudApi } from "../../platform/cloud-api";
import { findBot } from "../bots/registry";
import { forgetAllRuns, relayRunOf, setRelayRun, threadsWithActiveRun } from "./group-chat-activity";
import { changeRoomThread, findRoomThread, listRooms } from "./group-chat-list";
import { newNote, type RoomThread } from "./group-chat-records";
import { correctTimesAtTurnStart } from "./message-times";
import { forgetOpenRounds } from "./open-rounds";
import { emitGroupFrame, emitRoomMessages } from "./publish";
import { isRelayPaused, isRelayUnavailableError, pauseRelay, roomRunPath } from "./relay";
import { adoptRelaySeats, connectToSeat, connectToSeats, loadRoomSeatHistories } from "./seats";
import { senderOf } from "./transcript";
import { addWaitingMessage, removeFromWaiting } from "./waiting-messages";

const POLL_EVERY_MS = 3000;
/** How long the relay takes to notice that a bot has finished its turn. */
const NEXT_SPEAKER_MS = 200;
const REFRESH_LIMIT = 50;

const runResponse = z.object({ run: roomRunSchema });
const runsResponse = z.object({ runs: z.array(roomRunSchema) });

let isPolling = false;
/** The ids of threads with a message whose response from the relay was lost. The relay may have received it. */
const unconfirmedThreads = new Set<string>();
/** The number of the newest state that was applied, by thread id. A response that comes late must not replace it. */
const appliedStates = new Map<string, number>();
let lastState = 0;
/** Skips the pause before the next poll, if one is running. */
let pollNow: (() => void) | undefined;

/** Follows the run that answers a message. `response` is the relay's response to that message. */
export function followAcceptedMessage(threadId: string, message: TextMessage, response: unknown): void {
  markThreadRelayed(threadId);
  forgetOpenRounds([threadId]);
  const { run } = runResponse.safeParse(response).data ?? {};
  if (run?.speaking && isSameValue(run.speaking, relayRunOf(threadId)?.speaking)) {
    addWaitingMessage({ threadId, message, isRelayed: true });
  }
  // Do not await this: it loads the bots' replies, and the user's next message waits for this one's response.
  void (run ? applyRoomRun(threadId, run, { sentId: message.id }) : refreshRoomRuns([threadId]));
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
    void applyRoomRun(threadId, runResponse.parse(response).run);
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
  setTimeout(() => pollNow?.(), NEXT_SPEAKER_MS);
}

/** Polls the active runs until they end. Does nothing if polling is already in progress. */
async function pollRoomRuns(): Promise<void> {
  if (isPolling) return;
  isPolling = true;
  for (;;) {
    await new Promise<void>((resolve) => {
      pollNow = resolve;
      setTimeout(resolve, POLL_EVERY_MS);
    });
    const active = [...new Set([...threadsWithActiveRun(), ...unconfirmedThreads])].filter(findRoomThread);
    if (active.length === 0) break;
    const failure = await fetchAndApplyRuns(active).catch((error: unknown) => error);
    if (!isRelayUnavailableError(failure)) continue; // other failures are temporary
    pauseRelay();
    forgetAllRuns();
    unconfirmedThreads.clear();
    // The bots continue even if their run can no longer be read. Their sessions then provide the replies.
    for (const threadId of active) {
      removeFromWaiting(threadId);
      connectToSeats(threadId);
    }
    for (const { id } of listRooms()) emitGroupFrame(id);
    break;
  }
  isPolling = false;
}

async function fetchAndApplyRuns(threadIds: readonly string[]): Promise<void> {
  const state = ++lastState; // count before the request: a newer state may be applied before this response arrives
  const response = await cloudApi.get(`/me/room-runs?${new URLSearchParams({ threads: threadIds.join(",") })}`);
  const { runs } = runsResponse.parse(response);
  const unconfirmed = threadIds.filter((threadId) => unconfirmedThreads.delete(threadId));
  await Promise.all(runs.map((run) => applyRoomRun(run.thread_id, run, { state })));
  for (const threadId of unconfirmed) {
    await loadRoomSeatHistories(threadId, { force: true }); // the bots may have answered before this first poll
    emitRoomMessages(threadId);
  }
}

function markThreadRelayed(threadId: string): void {
  if (findRoomThread(threadId)?.thread.relay !== "server") changeRoomThread(threadId, () => ({ relay: "server" }));
}

/**
 * Applies a run's seats, notices and speaker to the thread. `sentId` is the id of the message that the relay has just
 * accepted. `state` is the number that `lastState` had when the run was requested; a run with a lower number than the
 * last applied one is ignored.
 */
async function applyRoomRun(
  threadId: string,
  run: RoomRun,
  { sentId, state = ++lastState }: { readonly sentId?: string; readonly state?: number } = {},
): Promise<void> {
  if (cloudRoomsEnabled() || !findRoomThread(threadId) || state < (appliedStates.get(threadId) ?? 0)) return;
  appliedStates.set(threadId, state);
  markThreadRelayed(threadId);
  const known = relayRunOf(threadId);
  const previous = known?.speaking;
  setRelayRun(threadId, run);
  const { speaking } = run;
  const isOtherSpeaker = previous?.bot_id !== speaking?.bot_id || previous?.since !== speaking?.since;
  // After a reload, the thread's newest message may be newer than the turn, so it is not known which one the bot
  // answers.
  const askedId = sentId ?? (known && findRoomThread(threadId)?.thread.userMessages.at(-1)?.id);
  if (speaking && isOtherSpeaker) correctTimesAtTurnStart(threadId, askedId, speaking.since);
  if (isOtherSpeaker) removeFromWaiting(threadId);
  if (isOtherSpeaker) emitGroupOfThread(threadId);

  const hasNewSeats = await adoptRelaySeats(threadId, run.seats);
  const hasNewNotices = addNotices(threadId, run);
  // The speaking bot may ask for permission, which only its own event stream reports.
  if (speaking) connectToSpeaker(threadId, speaking.bot_id);
  // Several bots may have spoken since the last poll.
  if (hasNewSeats || isOtherSpeaker) await loadRoomSeatHistories(threadId, { force: true });
  if (hasNewSeats || hasNewNotices || isOtherSpeaker) emitRoomMessages(threadId);
  if (hasNewNotices) emitGroupOfThread(threadId);
}

function addNotices(threadId: string, { notices }: RoomRun): boolean {
  const { thread } = findRoomThread(threadId) ?? {};
  if (!thread) return false;
  const known = new Set(thread.userMessages.map(({ id }) => id));
  const notes = notices
    .map(({ id, bot_id: botId = "", text, at }) => {
      const bot = findBot(botId);
      return newNote(thread, { text, from: bot && senderOf(bot) }, at, `srv:${id}`);
    })
    .filter(({ id }) => !known.has(id));
  if (notes.length > 0)
    changeRoomThread(threadId, ({ userMessages }) => ({ userMessages: [...userMessages, ...notes] }));
  return notes.length > 0;
}

function connectToSpeaker(threadId: string, botId: string): void {
  const [bot, sessionId] = [findBot(botId), findRoomThread(threadId)?.thread.seats[botId]];
  if (bot && sessionId) void connectToSeat(bot, sessionId); // retries on its own
}

function emitGroupOfThread(threadId: string): void {
  const place = findRoomThread(threadId);
  if (place) emitGroupFrame(place.room.id);
}

function relayedThreads(): readonly string[] {
  const threads: readonly RoomThread[] = listRooms().flatMap((room) => room.threads);
  return threads.flatMap(({ threadId, relay }) => (relay === "server" ? threadId : []));
}
