import { isRoomSeat } from "../bots/registry";
import { onTurnEnd } from "../turns/turn";
import { publishSeatActivity } from "./publish";
import { noteSeatTurnEnd } from "./relay";
import { emitReplacedRooms } from "./replaced-rooms";
import { listRooms, onRoomsReplaced } from "./room-list";

/** Loads the rooms and keeps the UI current. Returns a function that stops it. */
export function startRooms(): () => void {
  listRooms(); // marks the bots' seats before the bots are loaded
  const stops = [
    publishSeatActivity(),
    onRoomsReplaced(emitReplacedRooms),
    onTurnEnd(({ threadId }) => isRoomSeat(threadId) && noteSeatTurnEnd()),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
