import { Trash2 } from "lucide-react";
import { useState } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { groupDraftId } from "@/lib/drafts/draft";
import { translate } from "@/lib/language/translate";
import type { Group } from "@/lib/records/group";
import { cloudRooms } from "@/rooms";
import { useDispatch } from "@/store";
import { Button, ModalShell } from "@/ui";
import { UnsentText } from "@/ui/unsent-text";

/** Replaces the composer of a group chat that cloud rooms have made read-only. */
export function OlderGroupDock({ group: { id: groupId, threadId, name } }: { readonly group: Group }) {
  const dispatch = useDispatch();
  const [isConfirming, setConfirming] = useState(false);
  return (
    <div className="flex flex-wrap items-center gap-3 rounded-xl bg-card p-3.5 inset-ring inset-ring-hairline">
      <p className="min-w-60 flex-1 text-ink-secondary">{translate("rooms.olderNotice")}</p>
      <Button variant="accent" onClick={() => cloudRooms.openDialog({ mode: "create" })}>
        {translate("rooms.createRoom")}
      </Button>
      {!isRemoteClient() && <Button onClick={() => setConfirming(true)}>{translate("common.delete")}</Button>}
      {/* The user may have been writing when a colleague's invitation to a room turned cloud rooms on. */}
      <div className="basis-full empty:hidden">
        <UnsentText draftId={groupDraftId(groupId, threadId)} />
      </div>
      <ModalShell
        open={isConfirming}
        title={translate("rooms.deleteOlderTitle", { name })}
        body={translate("rooms.deleteOlderBody")}
        confirmLabel={translate("common.delete")}
        icon={<Trash2 className="size-5" />}
        onCancel={() => setConfirming(false)}
        onConfirm={() => {
          setConfirming(false);
          dispatch({ type: "deleteGroup", groupId });
        }}
      />
    </div>
  );
}
