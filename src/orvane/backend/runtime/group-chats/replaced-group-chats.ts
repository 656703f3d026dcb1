import { isDeepEqual } from "@shared/values/deep-equal";
import { groupDraftId, hasContent } from "@/lib/drafts/draft";
import { readDraft } from "@/lib/drafts/drafts";
import { moveDeletedDraft } from "@/lib/drafts/move-draft";
import { emitFrame } from "../../events/page-events";
import { findBot } from "../bots/registry";
import { announceRescue, showUnsentText } from "../bots/rescue-text";
import { setLocalTurn } from "./group-chat-activity";
import { listRooms } from "./group-chat-list";
import { activeRoomThread, type RoomRecord, seatsOf } from "./group-chat-records";
import { emitRoomMessages, forgetRoomMessages, serializeRoomWithMessages } from "./publish";
import { refreshRoomRuns } from "./relay-runs";
import { loadRoomSeatHistories } from "./seats";

/** Updates the UI after another window or device has changed group chats. `before` contains those that the UI has. */
export function emitReplacedGroupChats(before: readonly RoomRecord[]): void {
  const rooms = listRooms();
  for (const { id, name, threadId: openId, threads } of before) {
    if (rooms.some((room) => room.id === id)) continue;
    showUnsentText(groupDraftId(id, openId), name);
    setLocalTurn(id, undefined);
    for (const { threadId } of threads) forgetRoomMessages(threadId);
    emitFrame({ kind: "group.deleted", groupId: id });
  }
  for (const room of rooms) {
    const known = before.find(({ id }) => id === room.id);
    if (isDeepEqual(known, room)) continue;
    if (known) rescueUnsentText(known, room);
    markChangedHistoriesStale(known, room);
    void emitReplacedGroupChat(room);
  }
}

/** If the open thread was deleted, moves its unsent text to the thread that opens instead. */
function rescueUnsentText({ id, threadId: openId }: RoomRecord, { threadId, threads }: RoomRecord): void {
  const draftId = groupDraftId(id, openId);
  if (threads.some((thread) => thread.threadId === openId) || !hasContent(readDraft(draftId))) return;
  moveDeletedDraft(draftId, groupDraftId(id, threadId));
  announceRescue();
}

/**
 * Makes the replies in the changed threads load again. The bots may have answered messages from other devices after
 * this page last loaded the list of their sessions.
 */
function markChangedHistoriesStale(known: RoomRecord | undefined, { threads }: RoomRecord): void {
  for (const thread of threads) {
    if (
      isDeepEqual(
        known?.threads.find(({ threadId }) => threadId === thread.threadId),
        thread,
      )
    )
      continue;
    for (const { botId, sessionId } of seatsOf(thread)) findBot(botId)?.readAt.delete(sessionId);
  }
}

async function emitReplacedGroupChat(room: RoomRecord): Promise<void> {
  emitFrame({ kind: "group", group: serializeRoomWithMessages(room) });
  const { threadId, relay } = activeRoomThread(room);
  // The bots may be answering a message that was sent from another window or device.
  if (relay === "server") await refreshRoomRuns([threadId]);
  await loadRoomSeatHistories(threadId);
  emitRoomMessages(threadId);
}
