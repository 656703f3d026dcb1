import type { CloudRoomMember, RoomPerson } from "@shared/rooms/cloud-rooms";
import { displayAgentName, parseSessionLabel } from "@shared/rooms/session-label";
import type { MentionTarget } from "../room-text/link-mentions";
import { personName, roomMemberName } from "./member-name";

/** A thread of the bot in which the room lives. */
interface RoomThread {
  readonly id: string;
  readonly title: string;
}

export interface Mentionables {
  /** The user's own id. */
  readonly userId: string;
  readonly members: readonly CloudRoomMember[];
  /** Everyone who may join the room. */
  readonly people: readonly RoomPerson[];
  readonly threads: readonly RoomThread[];
}

/** Whom a room's messages can mention: its members first, then the bot's threads and people. */
export function buildMentionTargets({ userId, members, people, threads }: Mentionables): readonly MentionTarget[] {
  const emailOf = (id: string) => people.find(({ user_id }) => user_id === id)?.email;
  const targets: MentionTarget[] = [
    ...members.flatMap((member): MentionTarget | readonly [] => {
      const { session_id, user_id, label, name, bot_name } = member;
      if (session_id) {
        const { agent, title } = parseSessionLabel(label);
        const names = named([name, bot_name, agent, displayAgentName(agent), title]);
        return { ids: [session_id], names, label: roomMemberName(member), member: true };
      }
      if (!user_id) return [];
      return { ids: [user_id], names: named([label, emailOf(user_id)]), label, self: user_id === userId };
    }),
    ...threads.map(({ id, title }) => ({ ids: [id], names: named([title]), label: title })),
    ...people.map((person) => ({
      ids: [person.user_id],
      names: named([person.name, person.email]),
      label: personName(person),
      self: person.user_id === userId,
    })),
  ];
  const known = new Set<string>();
  return targets.filter(({ ids: [id = ""] }) => !known.has(id) && known.add(id));
}

function named(names: readonly (string | undefined)[]): readonly string[] {
  return names.filter((name): name is string => Boolean(name) && name !== "default");
}
