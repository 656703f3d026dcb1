import { Trash2 } from "lucide-react";
import { useState } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import type { Group } from "@/lib/records/group";
import { cloudRooms } from "@/rooms";
import { useDispatch } from "@/store";
import { Button, ModalShell } from "@/ui";

/** Replaces the composer of a group chat that cloud rooms have made read-only. */
export function OlderGroupDock({ group: { id: groupId, name } }: { readonly group: Group }) {
  const dispatch = useDispatch();
  const [isConfirming, setConfirming] = useState(false);
  return (
    <div className="flex flex-wrap items-center gap-3 rounded-xl bg-card p-3.5 inset-ring inset-ring-hairline">
      <p className="min-w-60 flex-1 text-ink-secondary">{translate("rooms.olderNotice")}</p>
      <Button variant="accent" onClick={() => cloudRooms.openDialog({ mode: "create" })}>
        {translate("rooms.createRoom")}
      </Button>
      {!isRemoteClient() && <Button onClick={() => setConfirming(true)}>{translate("common.delete")}</Button>}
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
