import { type ReactNode, useEffect, useState } from "react";
import { translate } from "@/lib/language/translate";
import type { ThreadFolder } from "@/lib/records/bot";
import type { ThreadEntry } from "@/lib/threads/thread-entries";
import { useDispatch } from "@/store";
import { DropLine } from "../rows/drop-line";
import { useReordering } from "../rows/use-reordering";
import { moveBeside, moveInList } from "../sections/list-order";
import { useSidebar } from "../sidebar-context";
import { FolderBranch } from "./folder-branch";
import { FOLDER_DRAG_TYPE, parseFolderDrag, serializeFolderDrag } from "./folder-drag";
import type { FolderBranch as Branch } from "./thread-tree";
import { TreeHeading } from "./tree-item";
import { useFolderOrder } from "./use-folder-order";

export interface ThreadFoldersProps {
  readonly botId: string;
  /** All of the bot's folders, in order. `branches` holds those that the search or scope leaves visible. */
  readonly folders: readonly ThreadFolder[];
  readonly branches: readonly Branch[];
  /** The folder of the thread on screen, which is expanded automatically. */
  readonly openFolderId: string | undefined;
  readonly isSearching: boolean;
  readonly rowOf: (thread: ThreadEntry) => ReactNode;
}

/** A bot's folders, each collapsible and reorderable by dragging. */
export function ThreadFolders({ botId, folders, branches, openFolderId, isSearching, rowOf }: ThreadFoldersProps) {
  const dispatch = useDispatch();
  const { open, showChat } = useSidebar();
  const [foldedIds, setFoldedIds] = useState<ReadonlySet<string>>(new Set());
  const { folderIds, isSaving, status, error, reorder } = useFolderOrder(botId, folders);
  const reordering = useReordering({
    type: FOLDER_DRAG_TYPE,
    write: (id) => serializeFolderDrag(botId, id),
    read: (data) => parseFolderDrag(data, botId, folderIds),
    isEnabled: !isSaving,
    onDrop: (id, target, place) => reorder(moveBeside(folderIds, id, target, place)),
  });
  useEffect(() => {
    if (openFolderId) setFoldedIds((ids) => without(ids, openFolderId));
  }, [openFolderId]);

  function markRead(threads: readonly ThreadEntry[]) {
    for (const { threadId, unread } of threads) {
      if (unread) dispatch({ type: "updateTask", botId, threadId, patch: { unread: false } });
    }
  }
  if (branches.length === 0) return null; // even the hidden status item would break the tree line's `last:` styling
  return (
    <>
      <li role="status" className="sr-only">
        {status}
      </li>
      {branches.map(({ folder, threads, shown }) => {
        const { id } = folder;
        const isOpen = isSearching || !foldedIds.has(id);
        return (
          <FolderBranch
            key={id}
            folder={folder}
            threads={threads}
            isOpen={isOpen}
            onToggle={() => setFoldedIds((ids) => (ids.has(id) ? without(ids, id) : new Set([...ids, id])))}
            onNewThread={() => {
              dispatch({ type: "newTask", botId, projectId: id });
              showChat();
            }}
            rowProps={{ ...reordering.handle(id), ...reordering.target(id) }}
            dropLine={<DropLine place={reordering.dropPlace(id)} />}
            canMoveUp={!isSaving && id !== folderIds[0]}
            canMoveDown={!isSaving && id !== folderIds.at(-1)}
            onEdit={() => open({ kind: "folder", botId, folder })}
            onMarkRead={() => markRead(threads)}
            onMove={(offset) => reorder(moveInList(folderIds, id, offset))}
          >
            {shown.map(rowOf)}
            {threads.length === 0 && <TreeHeading>{translate("task.empty")}</TreeHeading>}
          </FolderBranch>
        );
      })}
      {error && (
        <li role="alert" className="px-2.5 text-danger text-sm">
          {error}
        </li>
      )}
    </>
  );
}

function without(ids: ReadonlySet<string>, id: string): ReadonlySet<string> {
  return ids.has(id) ? new Set([...ids].filter((other) => other !== id)) : ids;
}
