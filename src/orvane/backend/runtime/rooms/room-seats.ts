import { ignored } from "@shared/errors/ignored";
import { statusOf } from "@shared/errors/status";
import { type CloudRoomMember, cloudRoomSchema, compareByJoining } from "@shared/rooms/cloud-rooms";
import { isRecord } from "@shared/values/is-record";
import { failureText } from "../../platform/failure-text";
import { createWithRetry } from "../../router/attempts";
import { loadBotAgent } from "../bots/agent";
import { emitBotFrame } from "../bots/bot-events";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { ensureBotsLoaded } from "../bots/load-bots";
import { findBot, findBotByThread } from "../bots/registry";
import {
  addThreadSession,
  createCloudRoomThread,
  deleteThreadSession,
  reloadBotSessions,
} from "../bots/thread-sessions";
import { roomsApiOf } from "./rooms-api";
import { botDisplayName } from "./rooms-feature";
import { forgetSeatCheck, readSeatChecks, rememberSeatCheck, type SeatCheck } from "./seat-checks";

/**
 * A bot takes part in a cloud room through a seat, which is a separate thread. Each bot has only one seat per room: if
 * two devices create one at the same time, the later seat is removed.
 */

/** How long a seat that another device has created may take to become visible. */
const SEAT_CHECK_DELAY_MS = 5000;

interface SeatProblem {
  readonly botId: string;
  readonly name: string;
  readonly error: string;
}

export interface RoomRef {
  readonly projectId: string;
  readonly roomId: string;
}

/** Operations that are adding a bot to a room, by room and bot id. */
const seatings = new Map<string, Promise<string | null>>();
/** The ids of sessions that are being checked or removed. */
const inProgress = new Set<string>();

/** Adds the bots to the room. Returns those that could not be added. Unknown bot ids are ignored. */
export async function seatBotsInCloudRoom(
  room: RoomRef,
  roomName: string,
  botIds: readonly string[],
): Promise<readonly SeatProblem[]> {
  if (botIds.length === 0) return [];
  await ensureBotsLoaded();
  /**
   * Resolves once the previous bot has joined. The threads are created in parallel, but the first bot must join first,
   * because it leads the room.
   */
  let previous: Promise<unknown> = Promise.resolve();
  const seated = botIds.flatMap((botId) => {
    const bot = findBot(botId);
    if (!bot) return [];
    const before = previous;
    const seating = singleFlight(`${room.roomId}:${botId}`, () => seatBotInCloudRoom(room, roomName, bot, before));
    previous = seating;
    return { botId, seating };
  });
  const problems = seated.map(async ({ botId, seating }) => {
    const error = await seating;
    return error === null ? [] : [{ botId, name: botDisplayName(botId), error }];
  });
  return (await Promise.all(problems)).flat();
}

/** Runs an operation, or joins the one that is already running for this key. Resolves to its error message, or null. */
function singleFlight(key: string, operation: () => Promise<void>): Promise<string | null> {
  const known = seatings.get(key);
  if (known) return known;
  const running = operation()
    .then(() => null, failureText)
    .finally(() => seatings.delete(key));
  seatings.set(key, running);
  return running;
}

async function seatBotInCloudRoom(
  room: RoomRef,
  roomName: string,
  bot: BotRecord,
  before: Promise<unknown>,
): Promise<void> {
  const rooms = roomsApiOf(room.projectId);
  const seats = await fetchSeatsOf(room, botIdOf(bot));
  if (seats.some(({ deleted }) => !deleted)) return;
  await Promise.all(
    seats.map(({ session_id }) =>
      rooms.removeSession(room.roomId, session_id).catch(ignored("a deleted seat does no harm")),
    ),
  );
  await loadBotAgent(bot).catch(ignored("the platform then uses the project's default agent"));
  const session = await createWithRetry((attempt) =>
    createCloudRoomThread(bot, `Room #${roomName}`, room.roomId, attempt),
  );
  const seat: SeatCheck = { ...room, botId: botIdOf(bot), sessionId: session.session_id, at: Date.now() };
  await before;
  try {
    await rooms.addSession(room.roomId, seat.sessionId, { one_per_bot: true });
  } catch (error) {
    await leaveRoomSeat(seat, bot);
    if (isRecord(error) && error.code === "bot_already_seated") return;
    throw error;
  }
  if (await isExtraRoomSeat(seat).catch(ignored("the clean-up checks again", false))) return leaveRoomSeat(seat, bot);
  addThreadSession(bot, session);
  emitBotFrame(bot);
  rememberSeatCheck(seat);
  scheduleSeatCleanup(room.roomId);
}

/** Whether the bot has an earlier seat in the room. */
async function isExtraRoomSeat({ botId, sessionId, ...room }: SeatCheck): Promise<boolean> {
  const seats = (await fetchSeatsOf(room, botId)).filter(({ deleted }) => !deleted).sort(compareByJoining);
  return seats.findIndex(({ session_id }) => session_id === sessionId) > 0;
}

/** Removes a seat and its thread. If that fails, later clean-ups retry it. */
async function leaveRoomSeat(seat: SeatCheck, bot: BotRecord): Promise<void> {
  const { projectId, roomId, sessionId } = seat;
  try {
    await removeSeat({ projectId, roomId }, sessionId);
    await deleteThreadSession(bot, sessionId);
    forgetSeatCheck(sessionId);
  } catch {
    rememberSeatCheck({ ...seat, leaving: true, triedAt: seat.triedAt ?? Date.now() });
  }
}

/** Removes a bot's seat from a room. A seat that no longer exists counts as removed. */
export async function removeSeat({ projectId, roomId }: RoomRef, sessionId: string): Promise<void> {
  await roomsApiOf(projectId)
    .removeSession(roomId, sessionId)
    .catch((error) => {
      if (![404, 409].includes(statusOf(error) ?? 0)) throw error;
    });
}

/**
 * Reloads the threads of a session's bot once the session has joined or left a room, which changes who can prompt it.
 */
export async function reloadThreadsOf(sessionId: string): Promise<void> {
  const bot = findBotByThread(sessionId);
  if (!bot) return;
  await reloadBotSessions(bot).catch(ignored("the next load shows the change"));
  emitBotFrame(bot);
}

/** Checks the seats that this device has created, in one room or in all, and removes duplicates. */
export async function runSeatCleanup(roomId?: string): Promise<void> {
  const checks = readSeatChecks().filter(
    (check) => (roomId === undefined || check.roomId === roomId) && !inProgress.has(check.sessionId),
  );
  const msUntilDue = ({ at }: SeatCheck) => at + SEAT_CHECK_DELAY_MS - Date.now();
  const later = checks.map(msUntilDue).filter((wait) => wait > 0);
  if (later.length > 0) scheduleSeatCleanup(roomId, Math.max(1, Math.min(...later)));
  await Promise.all(checks.filter((check) => msUntilDue(check) <= 0).map(removeSeatIfExtra));
}

export function scheduleSeatCleanup(roomId?: string, delayMs = SEAT_CHECK_DELAY_MS): void {
  setTimeout(() => void runSeatCleanup(roomId), delayMs);
}

/** Removes a seat if it is a duplicate. Never rejects: a failed check is repeated by the next clean-up. */
async function removeSeatIfExtra(seat: SeatCheck): Promise<void> {
  inProgress.add(seat.sessionId);
  try {
    await ensureBotsLoaded();
    const bot = findBot(seat.botId);
    if (!seat.leaving && !(await isExtraRoomSeat(seat))) forgetSeatCheck(seat.sessionId);
    else if (bot) {
      await leaveRoomSeat(seat, bot);
      emitBotFrame(bot);
    }
  } catch {
    // The platform is unreachable, so the next clean-up retries this.
  } finally {
    inProgress.delete(seat.sessionId);
  }
}

async function fetchSeatsOf(
  { projectId, roomId }: RoomRef,
  botId: string,
): Promise<(CloudRoomMember & { readonly session_id: string })[]> {
  const { members } = cloudRoomSchema.parse(await roomsApiOf(projectId).get(roomId));
  return members.flatMap((member) =>
    member.kind === "session" && member.project_id === botId && member.session_id
      ? { ...member, session_id: member.session_id }
      : [],
  );
}
