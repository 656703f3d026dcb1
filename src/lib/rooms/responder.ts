import { effectiveResponder } from "@shared/rooms/responders";
import { translate } from "@/lib/language/translate";
import type { Group } from "@/lib/records/group";

type RoomMember = { readonly id: string; readonly name: string; readonly hidden?: boolean };

/** The name of the default responder, if that is a single member. */
export function groupLeadName(
  group: Pick<Group, "defaultResponder">,
  members: readonly RoomMember[],
): string | undefined {
  const responder = effectiveResponder(group, members);
  if (responder.kind !== "member") return undefined;
  return members.find(({ id }) => id === responder.botId)?.name;
}

/** The hint in an empty room thread that says who will respond. */
export function groupEmptyHint(group: Pick<Group, "defaultResponder" | "dm">, members: readonly RoomMember[]): string {
  if (group.dm) return translate("room.hint.dm");
  const { kind } = effectiveResponder(group, members);
  if (kind === "everyone") return translate("room.hint.everyone");
  if (kind === "mentions") return translate("room.hint.mentions");
  return translate("room.hint.lead", { name: groupLeadName(group, members) || translate("room.hint.leadFallback") });
}
