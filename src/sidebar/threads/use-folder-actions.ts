import { useState } from "react";
import { type MessageKey, translate } from "@/lib/language/translate";
import type { ThreadFolder } from "@/lib/records/bot";
import { useDispatch } from "@/store";
import { sameOrder } from "../sections/list-order";

/**
 * Reorders a bot's folders or marks one as read, one request at a time, and exposes the status and error. `onDone` is
 * called only on success.
 */
export function useFolderActions(botId: string, folders: readonly ThreadFolder[]) {
  const dispatch = useDispatch();
  const [{ isSaving, status, error }, setState] = useState({ isSaving: false, status: "", error: "" });
  const folderIds = folders.map(({ id }) => id);

  function begin(progress: MessageKey, result: MessageKey, onDone?: () => void) {
    setState({ isSaving: true, status: translate(progress), error: "" });
    return {
      onSaved() {
        setState({ isSaving: false, status: translate(result), error: "" });
        onDone?.();
      },
      onError: (reason: string) => setState({ isSaving: false, status: "", error: reason }),
    };
  }
  function reorder(projectIds: readonly string[], onDone?: () => void) {
    if (isSaving || sameOrder(projectIds, folderIds)) return;
    dispatch({ type: "reorderProjects", botId, projectIds, ...begin("folder.reordering", "folder.reordered", onDone) });
  }
  function markRead(projectId: string, onDone: () => void) {
    if (isSaving) return;
    dispatch({ type: "markFolderRead", botId, projectId, ...begin("folder.markingRead", "folder.markedRead", onDone) });
  }
  return { folderIds, isSaving, status, error, reorder, markRead };
}
