import type { RoomRun } from "@shared/rooms/relay";
import { cloudRoomsEnabled } from "@/lib/rooms/cloud-rooms-switch";
import { findBot } from "../bots/registry";
import { getLiveRecord } from "../threads/live-threads";
import { fetchEventsIfSilent } from "../turns/watchdog";
import { hasActiveRun, relayRunOf, setRelayRun } from "./group-chat-activity";
import { changeRoomThread, findRoomThread } from "./group-chat-list";
import { newNote } from "./group-chat-records";
import { correctTimesAtTurnStart } from "./message-times";
import { emitGroupFrame, emitRoomMessages } from "./publish";
import { adoptRelaySeats, connectToSeat, loadRoomSeatHistories } from "./seats";
import { senderOf } from "./transcript";
import { removeRelayedFromWaiting } from "./waiting-messages";

/** The longest time from the event that ends a turn until the relay's run includes that end. */
const TURN_END_REPORTED_MS = 5000;

/*
 * The relay's responses may arrive in any order, so the runs in them are numbered, and a thread never goes back to an
 * older run. Polled runs get their number before the request, because a run that arrives during the request is newer.
 */
let lastNumber = 0;
/** The number of the last applied run, by thread id. */
const appliedNumbers = new Map<string, number>();

export function nextRunNumber(): number {
  return ++lastNumber;
}

interface RunSource {
  /** The id of the message to which the relay has responded with this run. */
  readonly sentId?: string;
  /** The run's number from `nextRunNumber`. By default, the run is the newest one. */
  readonly number?: number;
  /** Whether this is the response to a Stop. */
  readonly isStop?: boolean;
}

/** Updates a thread from the state of its run: the speaking bot, the bots' seats, and the relay's notices. */
export async function applyRoomRun(
  threadId: string,
  run: RoomRun,
  { sentId, number = nextRunNumber(), isStop = false }: RunSource = {},
): Promise<void> {
  // A run that began before the group chats became read-only is followed to its end.
  if (cloudRoomsEnabled() && !hasActiveRun(threadId)) return;
  if (!findRoomThread(threadId) || number < (appliedNumbers.get(threadId) ?? 0)) return;
  appliedNumbers.set(threadId, number);
  markThreadRelayed(threadId);
  const before = relayRunOf(threadId);
  const isOtherSpeaker = changeSpeaker(threadId, run, { sentId, isStop });
  if (isOtherSpeaker && before) loadUnreportedReplies(threadId, before, run);
  const hasNewSeats = await adoptRelaySeats(threadId, run.seats);
  const hasNewNotices = addNotices(threadId, run);
  // The speaking bot may ask for permission, which only its own event stream reports.
  if (run.speaking) connectToSpeaker(threadId, run.speaking.bot_id);
  // Several bots may have spoken since the last poll.
  if (hasNewSeats || isOtherSpeaker) await loadRoomSeatHistories(threadId, { force: true });
  if (hasNewSeats || hasNewNotices || isOtherSpeaker) emitRoomMessages(threadId);
  if (hasNewNotices) emitGroupOfThread(threadId);
}

/** Records that the relay knows the thread's conversation, so that later requests need not contain it. */
export function markThreadRelayed(threadId: string): void {
  if (findRoomThread(threadId)?.thread.relay !== "server") changeRoomThread(threadId, () => ({ relay: "server" }));
}

/** Stores the run. Returns whether a turn has begun or ended since the previous run. */
function changeSpeaker(threadId: string, run: RoomRun, { sentId, isStop }: RunSource): boolean {
  const previous = relayRunOf(threadId);
  setRelayRun(threadId, run);
  const { speaking } = run;
  if (previous?.speaking?.bot_id === speaking?.bot_id && previous?.speaking?.since === speaking?.since) return false;
  // After a reload, the thread's newest message may be newer than the turn, so it is not known which one the bot
  // answers.
  const askedId = sentId ?? (previous && findRoomThread(threadId)?.thread.userMessages.at(-1)?.id);
  if (speaking) correctTimesAtTurnStart(threadId, askedId, speaking.since);
  // A message that was confirmed during the Stop keeps waiting, for the second Stop that returns it to the composer.
  if (!isStop) removeRelayedFromWaiting(threadId);
  emitGroupOfThread(threadId);
  return true;
}

/**
 * Loads the replies of the bots whose turns have ended since the run was `before`, if their event streams are silent:
 * the connections may be dead.
 */
function loadUnreportedReplies(threadId: string, before: RoomRun, run: RoomRun): void {
  const atWork = [run.speaking?.bot_id, ...run.queued];
  const done = [before.speaking?.bot_id, ...before.queued].filter((botId) => !atWork.includes(botId));
  for (const botId of done) {
    const live = getLiveRecord(findRoomThread(threadId)?.thread.seats[String(botId)] ?? "");
    if (live) fetchEventsIfSilent(live, TURN_END_REPORTED_MS);
  }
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
  if (notes.length === 0) return false;
  changeRoomThread(threadId, ({ userMessages }) => ({ userMessages: [...userMessages, ...notes] }));
  return true;
}

function connectToSpeaker(threadId: string, botId: string): void {
  const [bot, sessionId] = [findBot(botId), findRoomThread(threadId)?.thread.seats[botId]];
  if (bot && sessionId) void connectToSeat(bot, sessionId); // retries on its own
}

function emitGroupOfThread(threadId: string): void {
  const place = findRoomThread(threadId);
  if (place) emitGroupFrame(place.room.id);
}
