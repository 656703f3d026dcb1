import { useState } from "react";
import { translate } from "@/lib/language/translate";
import type { ThreadFolder } from "@/lib/records/bot";
import { useDispatch } from "@/store";
import { sameOrder } from "../sections/list-order";

/** Saves the order of a bot's folders, one request at a time, and exposes its status and error. */
export function useFolderOrder(botId: string, folders: readonly ThreadFolder[]) {
  const dispatch = useDispatch();
  const [{ isSaving, status, error }, setState] = useState({ isSaving: false, status: "", error: "" });
  const folderIds = folders.map(({ id }) => id);

  function reorder(projectIds: readonly string[]) {
    if (isSaving || sameOrder(projectIds, folderIds)) return;
    setState({ isSaving: true, status: translate("folder.reordering"), error: "" });
    dispatch({
      type: "reorderProjects",
      botId,
      projectIds,
      onSaved: () => setState({ isSaving: false, status: translate("folder.reordered"), error: "" }),
      onError: (reason) => setState({ isSaving: false, status: "", error: reason }),
    });
  }
  return { folderIds, isSaving, status, error, reorder };
}
