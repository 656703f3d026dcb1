import { effectiveResponder, namedMembers } from "@shared/rooms/responders";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { groupLeadName } from "./responder";

export type RoomMember = Pick<Bot, "id" | "name" | "color" | "hidden" | "chiefOfStaff">;

/**
 * The member that takes on a goal. In order of preference: the first member mentioned, the default responder, the team
 * lead, the first member.
 */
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

/** The hint in a room's composer that says who will respond. */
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
