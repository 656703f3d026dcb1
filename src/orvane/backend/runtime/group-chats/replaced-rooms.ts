import { isSameValue } from "@shared/values/same-value";
import { emitFrame } from "../../events/page-events";
import { findBot } from "../bots/registry";
import { emitRoomMessages, forgetRoomMessages, serializeRoomWithMessages } from "./publish";
import { refreshRoomRuns } from "./relay-runs";
import { setLocalTurn } from "./room-activity";
import { listRooms } from "./room-list";
import { activeRoomThread, type RoomRecord, seatsOf } from "./room-records";
import { loadRoomSeatHistories } from "./seats";

/** Updates the UI after another window or device has changed rooms. `before` contains the rooms that the UI has. */
export function emitReplacedRooms(before: readonly RoomRecord[]): void {
  const rooms = listRooms();
  for (const { id, threads } of before) {
    if (rooms.some((room) => room.id === id)) continue;
    setLocalTurn(id, undefined);
    for (const { threadId } of threads) forgetRoomMessages(threadId);
    emitFrame({ kind: "group.deleted", groupId: id });
  }
  for (const room of rooms) {
    const known = before.find(({ id }) => id === room.id);
    if (isSameValue(known, room)) continue;
    markChangedHistoriesStale(known, room);
    void emitReplacedRoom(room);
  }
}

/**
 * Makes the replies in the changed threads load again. The bots may have answered messages from other devices after
 * this page last loaded the list of their sessions.
 */
function markChangedHistoriesStale(known: RoomRecord | undefined, { threads }: RoomRecord): void {
  for (const thread of threads) {
    if (
      isSameValue(
        known?.threads.find(({ threadId }) => threadId === thread.threadId),
        thread,
      )
    )
      continue;
    for (const { botId, sessionId } of seatsOf(thread)) findBot(botId)?.readAt.delete(sessionId);
  }
}

async function emitReplacedRoom(room: RoomRecord): Promise<void> {
  emitFrame({ kind: "group", group: serializeRoomWithMessages(room) });
  const { threadId, relay } = activeRoomThread(room);
  // The bots may be answering a message that was sent from another window or device.
  if (relay === "server") await refreshRoomRuns([threadId]);
  await loadRoomSeatHistories(threadId);
  emitRoomMessages(threadId);
}
