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
import { useFolderActions } from "./use-folder-actions";

export interface ThreadFoldersProps {
  readonly botId: string;
  /** All of the bot's folders, in order. `branches` holds those that the search or scope leaves visible. */
  readonly folders: readonly ThreadFolder[];
  readonly branches: readonly Branch[];
  /** The folder of the thread on screen, which is expanded automatically. */
  readonly openFolderId: string | undefined;
  readonly unreadFolderIds: readonly string[];
  readonly isSearching: boolean;
  readonly renderRow: (thread: ThreadEntry) => ReactNode;
}

/** A bot's folders, each collapsible and reorderable by dragging. */
export function ThreadFolders({
  botId,
  folders,
  branches,
  openFolderId,
  unreadFolderIds,
  isSearching,
  renderRow,
}: ThreadFoldersProps) {
  const dispatch = useDispatch();
  const { open } = useSidebar();
  const [foldedIds, setFoldedIds] = useState<ReadonlySet<string>>(new Set());
  const { folderIds, isSaving, status, error, reorder, markRead } = useFolderActions(botId, folders);
  const reordering = useReordering({
    type: FOLDER_DRAG_TYPE,
    write: (id) => serializeFolderDrag(botId, id),
    read: (data) => parseFolderDrag(data, botId, folderIds),
    isEnabled: !isSaving,
    onDrop: (id, target, place) => reorder(moveBeside(folderIds, id, target, place)),
  });
  useEffect(() => {
    if (openFolderId) setFoldedIds((ids) => withoutId(ids, openFolderId));
  }, [openFolderId]);

  if (branches.length === 0) return null; // even the hidden status item would break the tree line's `last:` styling
  return (
    <>
      <li className="sr-only">
        <span role="status">{status}</span>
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
            onToggle={() => setFoldedIds((ids) => (ids.has(id) ? withoutId(ids, id) : new Set([...ids, id])))}
            onNewThread={() => dispatch({ type: "newTask", botId, projectId: id })}
            rowProps={{ ...reordering.handle(id), ...reordering.target(id) }}
            dropLine={<DropLine place={reordering.dropPlace(id)} />}
            isSaving={isSaving}
            canMarkRead={unreadFolderIds.includes(id)}
            canMoveUp={id !== folderIds[0]}
            canMoveDown={id !== folderIds.at(-1)}
            onEdit={() => open({ kind: "folder", botId, folder })}
            onMarkRead={(onDone) => markRead(id, onDone)}
            onMove={(offset, onDone) => reorder(moveInList(folderIds, id, offset), onDone)}
          >
            {shown.map(renderRow)}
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

function withoutId(ids: ReadonlySet<string>, id: string): ReadonlySet<string> {
  return ids.has(id) ? new Set([...ids].filter((other) => other !== id)) : ids;
}
