import { effectiveResponder, type RoomResponder } from "@shared/rooms/responders";
import { translate } from "@/lib/language/translate";
import type { Group } from "@/lib/records/group";
import { groupLeadName } from "@/lib/rooms/responder";

type Members = readonly { readonly id: string; readonly name: string; readonly hidden?: boolean }[];

export interface ResponderOption {
  /** Identifies the option in a form control. */
  readonly key: string;
  readonly label: string;
  readonly hint?: string;
  readonly responder: RoomResponder;
}

/** Returns one option for each member that is not archived, as the lead who answers messages without mentions. */
export function leadOptions(members: Members): readonly ResponderOption[] {
  return members
    .filter(({ hidden }) => !hidden)
    .map(({ id, name }) => ({
      key: responderKey({ kind: "member", botId: id }),
      label: translate("room.responder.leadOption", { name }),
      responder: { kind: "member", botId: id },
    }));
}

export function behaviorOptions(): readonly ResponderOption[] {
  return [
    {
      key: "everyone",
      label: translate("room.responder.everyoneOption"),
      hint: translate("room.responder.everyone"),
      responder: { kind: "everyone" },
    },
    {
      key: "mentions",
      label: translate("room.responder.mentionsOption"),
      hint: translate("room.responder.mentions"),
      responder: { kind: "mentions" },
    },
  ];
}

function responderKey(responder: RoomResponder): string {
  return responder.kind === "member" ? `member:${responder.botId}` : responder.kind;
}

/** Returns the key of the current option: the stored one, unless the bot that it names has left or is archived. */
export function currentResponderKey(group: Group, members: Members): string {
  return responderKey(effectiveResponder(group, members));
}

/** Returns a short label that says who answers messages without mentions. */
export function responderLabel(group: Group, members: Members): string {
  const { kind } = effectiveResponder(group, members);
  if (kind === "everyone") return translate("room.responder.everyoneOption");
  if (kind === "mentions") return translate("room.responder.mentionsOption");
  return translate("room.responder.leadOption", { name: leadName(group, members) });
}

/** Returns an explanation of who answers messages without mentions. */
export function responderHint(group: Group, members: Members): string {
  const { kind } = effectiveResponder(group, members);
  if (kind !== "member") return translate(`room.responder.${kind}`);
  return translate("room.responder.lead", { name: leadName(group, members) });
}

function leadName(group: Group, members: Members): string {
  return groupLeadName(group, members) || translate("room.responder.leadFallback");
}
