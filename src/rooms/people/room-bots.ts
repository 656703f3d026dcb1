import type { RoomSummary } from "@shared/rooms/cloud-rooms";
import type { Bot } from "@/lib/records/bot";
import { useDerived } from "@/store/use-derived";

/** The fields of a bot that the room screens use. */
export type RoomBot = Pick<
  Bot,
  "id" | "name" | "hidden" | "color" | "mascotBody" | "mascotProp" | "avatarUrl" | "avatarCrop"
>;

/** The user's bots, without the parts that change with every message. */
export function useRoomBots(): readonly RoomBot[] {
  return useDerived(({ bots }) =>
    bots.map(({ id, name, hidden, color, mascotBody, mascotProp, avatarUrl, avatarCrop }) => ({
      id,
      name,
      hidden,
      color,
      mascotBody,
      mascotProp,
      avatarUrl,
      avatarCrop,
    })),
  );
}

/** Returns the user's bots in a room or, if there are none, the bot that the room belongs to. */
export function roomMemberBots(
  { member_project_ids: ids = [], project_id }: Pick<RoomSummary, "member_project_ids" | "project_id">,
  bots: readonly RoomBot[],
): readonly RoomBot[] {
  return (ids.length > 0 ? ids : [project_id]).flatMap((id) => bots.find((bot) => bot.id === id) ?? []);
}
