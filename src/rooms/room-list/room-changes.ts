import { reasonOf } from "@shared/errors/reason";
import type { RoomSummary } from "@shared/rooms/cloud-rooms";
import { type MessageKey, translate } from "@/lib/language/translate";
import { cloudRoomPath, fetchCloudRoomsApi, RoomsRequestError } from "../client/request";
import { cloudRooms } from "../client/store";

export type RoomId = Pick<RoomSummary, "project_id" | "room_id">;

/** Changes a room's settings for all its members. */
export async function patchRoom(room: RoomId, body: object): Promise<void> {
  await fetchCloudRoomsApi(pathOf(room), { method: "PATCH", body });
}

/** Returns the title and the fallback error that `useAction` shows if an operation on a room fails. */
export function roomActionOptions(room: string, failure: MessageKey) {
  return { title: `#${room} · ${translate(failure)}`, fallbackError: translate(failure) };
}

/** Archives or restores a room, and reloads both lists. */
export async function setRoomArchived(room: RoomId, archived: boolean): Promise<void> {
  await patchRoom(room, { archived });
  await Promise.all([cloudRooms.reload(), cloudRooms.refreshArchived()]);
}

/** Deletes a room and its messages for everyone. */
export async function deleteRoom(room: RoomId): Promise<void> {
  await fetchCloudRoomsApi(pathOf(room), { method: "DELETE" });
  cloudRooms.removeRoom(room.room_id);
}

function pathOf({ project_id: projectId, room_id: roomId }: RoomId): string {
  return cloudRoomPath({ projectId, roomId });
}

export function roomRenameError(failure: unknown, name: string): string {
  const code = failure instanceof RoomsRequestError ? failure.code : undefined;
  if (code === "room_name_taken") return translate("rooms.nameTaken", { name });
  if (code === "invalid_name") return translate("rooms.nameInvalid");
  return reasonOf(failure) || translate("rooms.renameFailed");
}
