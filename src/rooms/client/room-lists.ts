import type { RoomSummary } from "@shared/rooms/cloud-rooms";

export function totalRoomUnread(rooms: readonly Partial<Pick<RoomSummary, "unread">>[]): number {
  return rooms.reduce((total, { unread = 0 }) => total + Math.max(0, unread), 0);
}

export function formatBadgeCount(count: number): string {
  return count > 99 ? "99+" : String(count);
}

export function sortRoomsByName<Room extends Pick<RoomSummary, "name" | "project_name">>(
  rooms: readonly Room[],
): readonly Room[] {
  return rooms.toSorted(
    (one, other) => one.name.localeCompare(other.name) || one.project_name.localeCompare(other.project_name),
  );
}
