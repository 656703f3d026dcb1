import type { RoomSummary } from "@shared/rooms/cloud-rooms";

/** The user's bots in a room. A room without any shows the bot in which it lives. */
export function roomMemberBots<Bot extends { readonly id: string }>(
  room: Pick<RoomSummary, "project_id" | "member_project_ids">,
  bots: readonly Bot[],
): readonly Bot[] {
  const ids = room.member_project_ids?.length ? room.member_project_ids : [room.project_id];
  return ids.flatMap((id) => bots.filter((bot) => bot.id === id));
}
