import { translate } from "@/lib/language/translate";
import { isArchivedThread, type ThreadState } from "./thread-state";

/** The second line of a thread's row: who closed it, that it is archived, or who opened it. */
export function threadStatusText(thread: ThreadState): string | undefined {
  const closer = thread.closedBy?.name.trim();
  if (closer) return translate("task.closedBy", { name: closer });
  if (isArchivedThread(thread)) return translate("task.archived");
  const opener = thread.openedBy?.name.trim();
  return opener ? translate("task.openedBy", { name: opener }) : undefined;
}
