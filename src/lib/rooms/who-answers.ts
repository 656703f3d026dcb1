import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { findMentions } from "@/lib/references/mentions";
import { effectiveResponder, groupLeadName } from "./responder";

export type RoomMember = Pick<Bot, "id" | "name" | "color" | "hidden" | "chiefOfStaff">;

/** The members that answer a message: those that it names, else whoever answers plain messages. */
export function groupResponders<Member extends RoomMember>(
  text: string,
  members: readonly Member[],
  group: Pick<Group, "defaultResponder">,
): readonly Member[] {
  const present = members.filter(({ hidden }) => !hidden);
  const named = namedMembers(text, present);
  if (named.length > 0) return named;
  const responder = effectiveResponder(group, present);
  if (responder.kind === "everyone") return present;
  return responder.kind === "member" ? present.filter(({ id }) => id === responder.botId) : [];
}

/** The member that takes a goal: the first that is named, else who answers plain messages, else the lead. */
export function goalResponder<Member extends RoomMember>(
  text: string,
  members: readonly Member[],
  group: Pick<Group, "defaultResponder">,
): Member | undefined {
  const present = members.filter(({ hidden }) => !hidden);
  const [named] = namedMembers(text, present);
  const { defaultResponder: chosen } = group;
  const lead = chosen.kind === "member" ? present.find(({ id }) => id === chosen.botId) : undefined;
  return named ?? lead ?? present.find(({ chiefOfStaff }) => chiefOfStaff) ?? present[0];
}

/** What the box of a room tells about who will answer. */
export function groupComposerHint(
  group: Pick<Group, "defaultResponder" | "dm">,
  members: readonly RoomMember[],
): string {
  if (group.dm) return translate("composer.hint.dm");
  const { kind } = effectiveResponder(group, members);
  if (kind === "everyone") return translate("composer.hint.everyone");
  if (kind === "mentions") return translate("composer.hint.mentions");
  return translate("composer.hint.responder", {
    name: groupLeadName(group, members) || translate("composer.hint.lead"),
  });
}

/** In the order in which the text names them; all of them for "@everyone". */
function namedMembers<Member extends RoomMember>(text: string, members: readonly Member[]): readonly Member[] {
  const mentions = findMentions(text, members, true);
  if (mentions.some(({ peer }) => !peer)) return members;
  return [...new Set(mentions.flatMap(({ peer }) => peer ?? []))];
}
