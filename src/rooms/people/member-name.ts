import type { CloudRoomMember } from "@shared/rooms/cloud-rooms";
import { sessionDisplayName } from "@shared/rooms/session-label";

/** Returns a person's name, or a bot's name in the room. */
export function roomMemberName({ kind, label, name, bot_name }: CloudRoomMember): string {
  if (kind === "person") return label;
  return name || bot_name || sessionDisplayName(label).name;
}

/** Adds the names of the user's bots to members for which the platform sends none. */
export function withBotNames(
  members: readonly CloudRoomMember[],
  bots: readonly { readonly id: string; readonly name: string }[],
): CloudRoomMember[] {
  return members.map((member) => {
    const bot = member.bot_name ? undefined : bots.find(({ id }) => id === member.project_id);
    return bot ? { ...member, bot_name: bot.name } : member;
  });
}

export function personName({ name, email, user_id }: PersonNames): string {
  return name || email || user_id.slice(0, 8);
}

interface PersonNames {
  readonly user_id: string;
  readonly name?: string;
  readonly email?: string;
}
