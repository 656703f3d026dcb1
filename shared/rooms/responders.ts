import { findMentions, type Mentionable } from "./mentions";

export interface RoomMember extends Mentionable {
  readonly id: string;
}

/** Who responds to a message without mentions. */
export type RoomResponder =
  { readonly kind: "everyone" } | { readonly kind: "mentions" } | { readonly kind: "member"; readonly botId: string };

interface RespondingRoom {
  readonly defaultResponder: RoomResponder;
}

/**
 * Returns the room's default responder. If the chosen lead has left the room or is archived, the first other member
 * replaces it.
 */
export function effectiveResponder(
  { defaultResponder: chosen }: RespondingRoom,
  members: readonly Pick<RoomMember, "id" | "hidden">[],
): RoomResponder {
  if (chosen.kind === "everyone" || chosen.kind === "mentions") return chosen;
  const present = members.filter(({ hidden }) => !hidden);
  const lead = present.find(({ id }) => id === chosen.botId) ?? present[0];
  return lead ? { kind: "member", botId: lead.id } : { kind: "mentions" };
}

/** Returns the members that respond to a user's message: those that it mentions, or else the default responders. */
export function groupResponders<Member extends RoomMember>(
  text: string,
  members: readonly Member[],
  room: RespondingRoom,
): readonly Member[] {
  const present = members.filter(({ hidden }) => !hidden);
  const named = namedMembers(text, present);
  if (named.length > 0) return named;
  const responder = effectiveResponder(room, present);
  if (responder.kind === "everyone") return present;
  return responder.kind === "member" ? present.filter(({ id }) => id === responder.botId) : [];
}

/**
 * Returns the mentioned members in order of mention; all members for "@everyone". If several members have a mentioned
 * name, all of them count, because the user may mean any.
 */
export function namedMembers<Member extends RoomMember>(text: string, members: readonly Member[]): readonly Member[] {
  const mentions = findMentions(text, members, true);
  if (mentions.some(({ peer }) => !peer)) return members;
  const names = new Set(mentions.flatMap(({ peer }) => peer?.name.toLowerCase() ?? []));
  return [...names].flatMap((name) => members.filter((member) => !member.hidden && member.name.toLowerCase() === name));
}
