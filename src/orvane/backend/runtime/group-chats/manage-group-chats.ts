import type { Group } from "@/lib/records/group";
import { emitFrame } from "../../events/page-events";
import { cloudApi } from "../../platform/cloud-api";
import { HttpError } from "../../router/responses";
import { removeCrashCopy } from "./crash-copies";
import { changeRoom, findRoom, listRooms, removeRoom, requireRoom } from "./group-chat-list";
import { activeRoomThread, type RoomRecord } from "./group-chat-records";
import {
  emitGroupFrame,
  emitRoomMessages,
  emitTranscript,
  forgetRoomMessages,
  serializeRoomWithMessages,
} from "./publish";
import { deleteRoomSeats, loadRoomSeatHistories, seatName } from "./seats";
import { endRoomThreadTurns } from "./stop-group-chat";

/** Returns a group chat with the messages of its open thread, after loading its bots' replies. */
export async function loadGroup(roomId: string): Promise<Group> {
  const { threadId } = activeRoomThread(requireRoom(roomId));
  await loadRoomSeatHistories(threadId);
  emitRoomMessages(threadId);
  return serializeRoomWithMessages(requireRoom(roomId));
}

/**
 * Returns all group chats with the messages that are loaded. Missing replies are loaded in the background and emitted
 * as frames.
 */
export function serializeAllRooms(): readonly Group[] {
  return listRooms().map((room) => {
    const { threadId } = activeRoomThread(room);
    void loadRoomSeatHistories(threadId).then(() => emitRoomMessages(threadId));
    return serializeRoomWithMessages(room);
  });
}

/** Reloads the replies in every group chat's open thread. Never rejects. */
export async function refreshAllRooms(): Promise<void> {
  await Promise.all(
    listRooms().map(async (room) => {
      const { threadId } = activeRoomThread(room);
      await loadRoomSeatHistories(threadId, { force: true });
      emitRoomMessages(threadId);
    }),
  );
}

/** Renames the group chat and, in the background, its bots' sessions on the platform. */
export function renameGroupChat(room: RoomRecord, name: string): void {
  changeRoom(room.id, { name });
  for (const [botId, sessionId] of room.threads.flatMap(({ seats }) => Object.entries(seats))) {
    cloudApi
      .patch(`/projects/${botId}/sessions/${sessionId}`, { name: seatName(name) })
      .catch((error) => console.warn(`[orvane groups] renaming seat ${sessionId} failed:`, error.message));
  }
}

/** Deletes a group chat with all its threads, locally and on the platform. Its bots are not deleted. */
export async function deleteGroupChat(roomId: string): Promise<void> {
  const threads = findRoom(roomId)?.threads;
  if (!threads) return; // another window has already deleted the group chat
  await Promise.all(threads.map(({ threadId }) => endRoomThreadTurns(roomId, threadId)));
  const current = findRoom(roomId)?.threads ?? threads; // the relay may have added seats
  removeRoom(roomId);
  void removeCrashCopy(roomId);
  emitFrame({ kind: "group.deleted", groupId: roomId });
  for (const { threadId } of current) forgetRoomMessages(threadId);
  await Promise.all(current.map(deleteRoomSeats));
}

/** Deletes one thread of a group chat. Throws a 409 for its only thread. */
export async function deleteGroupChatThread(roomId: string, threadId: string): Promise<void> {
  if (requireRoom(roomId).threads.length === 1) throw new HttpError("A room keeps at least one thread", 409);
  await endRoomThreadTurns(roomId, threadId);
  const room = requireRoom(roomId);
  const thread = room.threads.find((candidate) => candidate.threadId === threadId);
  const threads = room.threads.filter((other) => other !== thread);
  if (!thread || threads.length === 0) return;
  const openId = room.threadId === threadId ? threads[0]?.threadId : room.threadId;
  changeRoom(roomId, {
    threads,
    threadId: openId,
    deletedThreads: { ...room.deletedThreads, [threadId]: Date.now() },
  });
  forgetRoomMessages(threadId);
  if (openId) emitTranscript(openId);
  await deleteRoomSeats(thread);
}

/** Moves all group chats of a team to another team, or to none. */
export function moveGroupChatsToTeam(from: string, to: string | undefined): void {
  for (const { id, section } of listRooms()) {
    if (section?.trim() !== from) continue;
    changeRoom(id, { section: to });
    emitGroupFrame(id);
  }
}
