import { onSessionsLoaded, onThreadWaitingChange } from "../bots/bot-events";
import { type BotRecord, botIdOf } from "../bots/bot-record";
import { isRoomSeat } from "../bots/registry";
import { onTurnEnd } from "../turns/turn";
import { emitGroupFrame, emitRoomMessages, publishSeatActivity } from "./publish";
import { pollRunsEarly } from "./relay-runs";
import { emitReplacedRooms } from "./replaced-rooms";
import { findRoomSeat, listRooms, onRoomsReplaced } from "./room-list";
import { activeRoomThread } from "./room-records";
import { adoptListedSeats, loadRoomSeatHistories } from "./seats";

/** Loads the rooms and keeps the UI current. Returns a function that stops it. */
export function startRooms(): () => void {
  listRooms(); // identifies the bots' room seats before the bots are loaded
  const stops = [
    publishSeatActivity(),
    onThreadWaitingChange((_, sessionId) => {
      const room = isRoomSeat(sessionId) && findRoomSeat(sessionId)?.room;
      if (room) emitGroupFrame(room.id);
    }),
    onRoomsReplaced(emitReplacedRooms),
    onSessionsLoaded(loadMissedReplies),
    onTurnEnd(({ threadId }) => isRoomSeat(threadId) && pollRunsEarly()),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Loads replies that the bot may have written in rooms while this page was closed. */
function loadMissedReplies(bot: BotRecord): void {
  adoptListedSeats(bot);
  for (const room of listRooms()) {
    const { threadId, seats } = activeRoomThread(room);
    if (seats[botIdOf(bot)]) void loadRoomSeatHistories(threadId).then(() => emitRoomMessages(threadId));
  }
}
