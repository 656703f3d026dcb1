import { Plus } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { ThreadFolder } from "@/lib/records/bot";
import { useDispatch } from "@/store";
import { TreeButton } from "./tree-item";

export interface NewThreadButtonProps {
  readonly botId: string;
  /** The current thread's folder, where the new thread is created. */
  readonly folder: ThreadFolder | undefined;
}

export function NewThreadButton({ botId, folder }: NewThreadButtonProps) {
  const dispatch = useDispatch();
  return (
    <TreeButton
      title={folder ? translate("task.newIn", { name: folder.name }) : translate("task.newShort")}
      onClick={() => dispatch({ type: "newTask", botId, projectId: folder?.id })}
    >
      <Plus className="size-3.5" />
      {translate("task.newShort")}
    </TreeButton>
  );
}
