import { Check } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { useDispatch } from "@/store";
import { BottomSheet, ListRow } from "@/ui";
import { behaviorOptions, currentResponderKey, leadOptions, type ResponderOption } from "../members/responder-options";

export interface ResponderSheetProps {
  readonly group: Group;
  readonly members: readonly Bot[];
  readonly onClose: () => void;
}

export function ResponderSheet({ group, members, onClose }: ResponderSheetProps) {
  const dispatch = useDispatch();
  const current = currentResponderKey(group, members);
  const renderRow = ({ key, label, hint, responder }: ResponderOption) => (
    <ListRow
      key={key}
      label={label}
      hint={hint}
      active={key === current}
      onClick={() => {
        dispatch({ type: "patchGroup", groupId: group.id, patch: { defaultResponder: responder } });
        onClose();
      }}
    >
      {key === current && <Check className="size-5 text-accent-text" />}
    </ListRow>
  );
  const heading = "px-3 pt-3 pb-1 font-medium text-ink-secondary text-sm";
  return (
    <BottomSheet open title={translate("room.responder.aria")} onClose={onClose}>
      <h3 className={heading}>{translate("room.responder.groupLead")}</h3>
      {leadOptions(members).map(renderRow)}
      <h3 className={heading}>{translate("room.responder.groupBehavior")}</h3>
      {behaviorOptions().map(renderRow)}
    </BottomSheet>
  );
}
