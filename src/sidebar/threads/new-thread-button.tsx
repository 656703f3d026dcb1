import { Plus } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { ThreadFolder } from "@/lib/records/bot";
import { useDispatch } from "@/store";
import { useSidebar } from "../sidebar-context";
import { TreeButton } from "./tree-item";

export interface NewThreadButtonProps {
  readonly botId: string;
  /** Where the current thread is filed, and so the new one. */
  readonly folder: ThreadFolder | undefined;
}

/** The first entry of a bot's tree. */
export function NewThreadButton({ botId, folder }: NewThreadButtonProps) {
  const dispatch = useDispatch();
  const { showChat } = useSidebar();
  return (
    <TreeButton
      title={folder ? translate("task.newIn", { name: folder.name }) : translate("task.newShort")}
      onClick={() => {
        dispatch({ type: "newTask", botId, projectId: folder?.id });
        showChat();
      }}
    >
      <Plus className="size-3.5" />
      {translate("task.newShort")}
    </TreeButton>
  );
}
