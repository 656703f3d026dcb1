import { useState } from "react";
import { trackEvent } from "@/lib/analytics/analytics";
import { translate, translateCount } from "@/lib/language/translate";
import type { Group } from "@/lib/records/group";
import { useAppStore, useDispatch } from "@/store";
import { BotChecklist, Button, Dialog, ErrorLine } from "@/ui";
import { orderedMemberIds } from "./member-order";

export interface GroupMembersDialogProps {
  readonly group: Group;
  readonly onClose: () => void;
}

/** Adds bots to a group chat and removes them. */
export function GroupMembersDialog({ group, onClose }: GroupMembersDialogProps) {
  const { id: groupId, name, memberIds } = group;
  const dispatch = useDispatch();
  const candidates = useAppStore(({ bots }) => bots.filter(({ id, hidden }) => !hidden || memberIds.includes(id)));
  const [openedWith] = useState(memberIds);
  const [chosen, setChosen] = useState<ReadonlySet<string>>(() => new Set(memberIds));
  const [error, setError] = useState("");
  const result = orderedMemberIds(
    memberIds,
    chosen,
    candidates.map(({ id }) => id),
  );
  const hasSameIds = (ids: readonly string[], others: readonly string[]) => ids.join() === others.join();

  function saveMembers() {
    if (!hasSameIds(memberIds, openedWith)) {
      setError(translate("room.members.changed"));
      return;
    }
    if (!hasSameIds(result, memberIds)) {
      dispatch({ type: "patchGroup", groupId, patch: { memberIds: result } });
      trackEvent("room_members_changed", {
        members: result.length,
        added: result.filter((id) => !memberIds.includes(id)).length,
        removed: memberIds.filter((id) => !result.includes(id)).length,
      });
    }
    onClose();
  }
  const count = result.length;
  return (
    <Dialog
      title={translate("room.members.title")}
      description={name}
      onClose={onClose}
      footer={
        <>
          <Button size="large" onClick={onClose}>
            {translate("common.cancel")}
          </Button>
          <Button size="large" variant="accent" disabled={count === 0} onClick={saveMembers}>
            {count === 0 ? translate("common.save") : translateCount("room.members.save", count)}
          </Button>
        </>
      }
    >
      <BotChecklist
        bots={candidates}
        pickedIds={chosen}
        onChange={setChosen}
        emptyHint={translate("room.members.noBots")}
      />
      {count === 0 && <p className="mt-2 text-ink-secondary">{translate("room.members.empty")}</p>}
      <ErrorLine text={error} />
    </Dialog>
  );
}
