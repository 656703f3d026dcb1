import { reasonOf } from "@shared/errors/reason";
import type { RoomSummary } from "@shared/rooms/cloud-rooms";
import { type MessageKey, translate } from "@/lib/language/translate";
import { currentIdentity } from "@/lib/session/identity";
import { cloudRoomPath, fetchCloudRoomsApi, RoomsRequestError, roomErrorProblem } from "../client/request";
import { cloudRooms } from "../client/store";

export type RoomId = Pick<RoomSummary, "project_id" | "room_id"> & Partial<Pick<RoomSummary, "archived_at">>;

/** Changes a room's settings for all its members. */
export async function patchRoom(room: RoomId, body: object): Promise<void> {
  await fetchCloudRoomsApi(pathOf(room), { method: "PATCH", body });
}

/** Returns the title and the fallback error that `useAction` shows if an operation on a room fails. */
export function roomActionOptions(room: string, failure: MessageKey) {
  return { title: `#${room} · ${translate(failure)}`, fallbackError: translate(failure) };
}

/** Adds the user to the room with this path in the rooms API. */
export async function joinRoom(path: string): Promise<void> {
  const userId = currentIdentity()?.userId;
  if (userId) await fetchCloudRoomsApi(`${path}/people/${encodeURIComponent(userId)}`, { method: "PUT" });
}

/**
 * Makes a change that only members may make. The list of archived rooms includes those that the user is not in, and no
 * screen offers to join them. So if the change is forbidden there, joins the room and tries again.
 */
async function changeAsMember(room: RoomId, change: () => Promise<unknown>): Promise<void> {
  await change().catch(async (failure) => {
    if (!room.archived_at || roomErrorProblem(failure) !== "forbidden") throw failure;
    await joinRoom(pathOf(room));
    await change();
  });
}

/** Archives or restores a room, and reloads both lists. */
export async function setRoomArchived(room: RoomId, archived: boolean): Promise<void> {
  await changeAsMember(room, () => patchRoom(room, { archived }));
  await Promise.all([cloudRooms.reload(), cloudRooms.refreshArchived()]);
}

/** Deletes a room and its messages for everyone. */
export async function deleteRoom(room: RoomId): Promise<void> {
  await changeAsMember(room, () => fetchCloudRoomsApi(pathOf(room), { method: "DELETE" }));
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
