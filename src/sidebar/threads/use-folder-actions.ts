import { type MessageKey, translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import type { ThreadFolder } from "@/lib/records/bot";
import { useDispatch } from "@/store";
import type { ActionOf } from "@/store/actions";
import { dispatchAndWait } from "@/store/dispatch-and-wait";
import { sameOrder } from "../sections/list-order";

/**
 * Reorders a bot's folders or marks one as read, one request at a time, and exposes the status and error. `onDone` is
 * called only on success.
 */
export function useFolderActions(botId: string, folders: readonly ThreadFolder[]) {
  const dispatch = useDispatch();
  /** `name` is the message key of the status text during a change, and `result` that of the text after it. */
  const { isRunning, error, result, name, run } = useAction<MessageKey>();
  const folderIds = folders.map(({ id }) => id);

  function runChange(
    change: ActionOf<"reorderProjects" | "markFolderRead">,
    [title, progress, done]: readonly [MessageKey, MessageKey, MessageKey],
    onDone?: () => void,
  ) {
    const dispatchChange = async () => {
      await dispatchAndWait(dispatch, (outcome) => ({
        ...change,
        onSaved: outcome.onDone,
        showError: outcome.showError,
      }));
      return done;
    };
    void run(dispatchChange, onDone, { title: translate(title), name: translate(progress) });
  }
  function reorder(projectIds: readonly string[], onDone?: () => void) {
    if (sameOrder(projectIds, folderIds)) return;
    runChange(
      { type: "reorderProjects", botId, projectIds },
      ["folder.settings", "folder.reordering", "folder.reordered"],
      onDone,
    );
  }
  function markRead(projectId: string, onDone: () => void) {
    runChange(
      { type: "markFolderRead", botId, projectId },
      ["folder.markRead", "folder.markingRead", "folder.markedRead"],
      onDone,
    );
  }
  const status = isRunning ? name : result && translate(result);
  return { folderIds, isSaving: isRunning, status, error, reorder, markRead };
}
