import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import { useAppStore } from "@/store";
import { Field, SelectField } from "@/ui";
import { BotPicker } from "./bot-picker";
import type { EditorForm } from "./editor-form";

export interface GoalFieldsProps {
  readonly form: EditorForm;
  readonly onChange: (groupId: string, botIds: readonly string[]) => void;
}

/** Chooses the group that works toward a goal, and the bot that leads it. */
export function GoalFields({ form: { groupId, botIds }, onChange }: GoalFieldsProps) {
  const allGroups = useAppStore(({ groups }) => groups);
  const bots = useAppStore((state) => state.bots);
  const groups = allGroups.filter(isSchedulableGroup);
  const group = groups.find(({ id }) => id === groupId);
  const members = group ? groupActiveMembers(group, bots) : [];

  function chooseGroup(id: string) {
    const chosen = groups.find((candidate) => candidate.id === id);
    const lead = chosen && defaultGoalLead(chosen, bots, botIds[0]);
    onChange(id, lead ? [lead.id] : []);
  }

  if (groups.length === 0) {
    return <p>Create a group from the sidebar first, then come back to schedule its goal.</p>;
  }
  return (
    <>
      <Field label="Choose a group">
        {(id) => (
          <SelectField id={id} value={group?.id ?? ""} onChange={({ target }) => chooseGroup(target.value)}>
            <option value="">Select a group</option>
            {groups.map(({ id: value, name }) => (
              <option key={value} value={value}>
                {name}
              </option>
            ))}
          </SelectField>
        )}
      </Field>
      {group && members.length === 0 && (
        <p role="status" className="text-warning">
          This group has no active members. Add or restore a bot before scheduling the goal.
        </p>
      )}
      {group && members.length > 0 && (
        <fieldset>
          <legend className="mb-1.5 font-medium">Choose the lead</legend>
          <BotPicker bots={members} selected={botIds} onChange={(ids) => onChange(group.id, ids)} />
          <p className="mt-1.5 text-ink-secondary text-sm">
            The lead coordinates {group.name} and assigns work to its active members.
          </p>
        </fieldset>
      )}
    </>
  );
}

/**
 * Whether a group can work on scheduled goals. Excludes direct messages between bots, and groups whose setup was
 * neither completed nor skipped.
 */
function isSchedulableGroup({ dm, setupCompletedAt, setupSkippedAt, messages }: Group): boolean {
  const hasSetup = setupCompletedAt !== undefined || setupSkippedAt !== undefined;
  return !dm && (!hasSetup || Boolean(setupCompletedAt ?? setupSkippedAt) || Boolean(messages?.length));
}

function groupActiveMembers({ memberIds }: Group, bots: readonly Bot[]): readonly Bot[] {
  return memberIds.flatMap((memberId) => bots.find(({ id, hidden }) => id === memberId && !hidden) ?? []);
}

/**
 * Returns the current bot if it is a member of the group. Otherwise, returns the default responder, the chief of staff
 * or the first member, in this order.
 */
function defaultGoalLead(group: Group, bots: readonly Bot[], currentId: string | undefined): Bot | undefined {
  const members = groupActiveMembers(group, bots);
  const { defaultResponder } = group;
  const responderId = defaultResponder.kind === "member" ? defaultResponder.botId : undefined;
  return (
    members.find(({ id }) => id === currentId) ??
    members.find(({ id }) => id === responderId) ??
    members.find(({ chiefOfStaff }) => chiefOfStaff) ??
    members[0]
  );
}
