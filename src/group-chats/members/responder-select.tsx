import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { useDispatch } from "@/store";
import { SelectField } from "@/ui";
import {
  behaviorOptions,
  currentResponderKey,
  leadOptions,
  type ResponderOption,
  responderHint,
} from "./responder-options";

export interface GroupResponderSelectProps {
  readonly group: Group;
  readonly members: readonly Bot[];
}

/** Chooses who answers messages without mentions. */
export function GroupResponderSelect({ group, members }: GroupResponderSelectProps) {
  const dispatch = useDispatch();
  const [leads, behaviors] = [leadOptions(members), behaviorOptions()];
  function chooseResponder(key: string) {
    const option = [...leads, ...behaviors].find((candidate) => candidate.key === key);
    if (!option) return;
    dispatch({ type: "patchGroup", groupId: group.id, patch: { defaultResponder: option.responder } });
  }
  return (
    <SelectField
      label={translate("room.responder.aria")}
      title={responderHint(group, members)}
      className="max-w-44"
      value={currentResponderKey(group, members)}
      onChange={({ target }) => chooseResponder(target.value)}
    >
      <optgroup label={translate("room.responder.groupLead")}>{leads.map(toOption)}</optgroup>
      <optgroup label={translate("room.responder.groupBehavior")}>{behaviors.map(toOption)}</optgroup>
    </SelectField>
  );
}

function toOption({ key, label }: ResponderOption) {
  return (
    <option key={key} value={key}>
      {label}
    </option>
  );
}
