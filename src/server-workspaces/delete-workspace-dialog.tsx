import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { ModalShell } from "@/ui";

export interface DeleteWorkspaceDialogProps {
  readonly slug: string;
  readonly onCancel: () => void;
  readonly onConfirm: (keepData: boolean) => void;
}

export function DeleteWorkspaceDialog({ slug, onCancel, onConfirm }: DeleteWorkspaceDialogProps) {
  const [keepsData, setKeepsData] = useState(false);
  return (
    <ModalShell
      open
      title={translate("workspaces.deleteTitle", { slug })}
      body={
        <>
          <p>{translate(keepsData ? "workspaces.deleteKeepHint" : "workspaces.deleteHint")}</p>
          <label className="mt-3 flex items-center gap-2 text-ink">
            <input type="checkbox" checked={keepsData} onChange={({ target }) => setKeepsData(target.checked)} />
            {translate("workspaces.keepData")}
          </label>
        </>
      }
      confirmLabel={translate("workspaces.delete")}
      onCancel={onCancel}
      onConfirm={() => onConfirm(keepsData)}
    />
  );
}
