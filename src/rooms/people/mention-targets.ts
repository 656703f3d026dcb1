import type { CloudRoomMember, RoomPerson } from "@shared/rooms/cloud-rooms";
import {
  findMentionTarget,
  findRoomTokens,
  isEveryoneToken,
  mentionFullNames,
  nicknamesOf,
} from "@shared/rooms/mention-tokens";
import { displayAgentName, parseSessionLabel } from "@shared/rooms/session-label";
import type { MentionTarget } from "../room-text/link-mentions";
import { personName, roomMemberName } from "./member-name";

/** A thread of the bot that the room belongs to. */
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

/** Lists everyone that a room's messages can mention: its members first, then the bot's threads and people. */
export function buildMentionTargets({ userId, members, people, threads }: Mentionables): readonly MentionTarget[] {
  const emailOf = (id: string) => people.find(({ user_id }) => user_id === id)?.email;
  // Put members whose thread was deleted last: the same bot may have joined again under the same name.
  const presentFirst = members.toSorted((one, other) => Number(one.deleted) - Number(other.deleted));
  const targets: MentionTarget[] = [
    ...presentFirst.flatMap((member): MentionTarget | readonly [] => {
      const { session_id, user_id, label, name, bot_name } = member;
      if (session_id) {
        const { agent, title } = parseSessionLabel(label);
        const names = usableNames([name, bot_name, agent, displayAgentName(agent), title]);
        return { ids: [session_id], names, label: roomMemberName(member), member: true };
      }
      if (!user_id) return [];
      const email = emailOf(user_id);
      const names = { names: usableNames([label, email]), nicknames: nicknamesOf(label, email) };
      return { ids: [user_id], ...names, label, self: user_id === userId };
    }),
    ...threads.map(({ id, title }) => ({ ids: [id], names: usableNames([title]), label: title })),
    ...people.map((person) => ({
      ids: [person.user_id],
      names: usableNames([person.name, person.email]),
      nicknames: nicknamesOf(person.name, person.email),
      label: personName(person),
      self: person.user_id === userId,
    })),
  ];
  const known = new Set<string>();
  return targets.filter(({ ids: [id = ""] }) => !known.has(id) && known.add(id));
}

/** A person or bot that a message mentions, although they are not a member of its room. */
export interface Outsider {
  readonly kind: "person" | "bot";
  readonly id: string;
  readonly name: string;
}

interface Mentionable extends Pick<Mentionables, "members" | "people"> {
  readonly targets: readonly MentionTarget[];
  /** The user's bots. */
  readonly bots: readonly { readonly id: string; readonly name: string; readonly hidden?: boolean }[];
}

/** Replaces full names after an "@" by mentions, which the platform understands. */
export function withMentions(text: string, { members, people, bots }: Omit<Mentionable, "targets">): string {
  return mentionFullNames(text, [
    ...members
      .filter(({ deleted }) => !deleted)
      .map((member) => ({ name: roomMemberName(member), id: member.session_id ?? member.user_id })),
    ...people.map((person) => ({ name: personName(person), id: person.user_id })),
    ...bots.filter(({ hidden }) => !hidden).map(({ name }) => ({ name })),
  ]);
}

/** Returns the people and bots that a text mentions but does not reach, because they are not in the room. */
export function mentionedOutsiders(text: string, { members, people, targets, bots }: Mentionable): readonly Outsider[] {
  const found = findRoomTokens(text).flatMap((token): Outsider | readonly [] => {
    if (token.kind !== "mention" || isEveryoneToken(token.text)) return [];
    const target = findMentionTarget(token.text, targets);
    const deleted = members.find(({ deleted, session_id: id = "" }) => deleted && target?.ids.includes(id));
    if (!target || deleted) {
      const shown = bots.filter(({ hidden }) => !hidden);
      const bot = deleted
        ? shown.find(({ id }) => id === deleted.project_id)
        : findMentionTarget(
            token.text,
            shown.map(({ id, name }) => ({ id, name, ids: [], names: [name] })),
          );
      return bot ? { kind: "bot", id: bot.id, name: bot.name } : [];
    }
    const person = people.find(({ user_id: id }) => target.ids.includes(id));
    if (!person || members.some(({ user_id }) => user_id === person.user_id)) return [];
    return { kind: "person", id: person.user_id, name: personName(person) };
  });
  return [...new Map(found.map((outsider) => [outsider.id, outsider])).values()];
}

function usableNames(names: readonly (string | undefined)[]): readonly string[] {
  return names.filter((name): name is string => Boolean(name) && name !== "default");
}
