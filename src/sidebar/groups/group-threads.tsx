import { Plus } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { visibleThreads } from "@/lib/threads/visible-threads";
import { useDispatch } from "@/store";
import { useGroupThreadActions } from "../threads/thread-actions";
import { ThreadRow } from "../threads/thread-row";
import { TreeButton, TreeList } from "../threads/tree-item";
import { useRevealThreadRow } from "../threads/use-reveal-thread-row";
import type { GroupRowData } from "./group-row-data";

export interface GroupThreadsProps {
  readonly group: GroupRowData;
  readonly isCompact: boolean;
  readonly query: string;
}

export function GroupThreads({ group, isCompact, query }: GroupThreadsProps) {
  const { id, name, threadId, threads, isSelected, isWorking } = group;
  const dispatch = useDispatch();
  const actions = useGroupThreadActions(id);
  const [showsAll, setShowsAll] = useState(false);
  useRevealThreadRow(isSelected ? threadId : undefined);
  const shown = visibleThreads(threads, threadId, { query, showAll: showsAll });

  function startThread() {
    dispatch({ type: "select", id });
    dispatch({ type: "newGroupTask", groupId: id });
  }

  return (
    <TreeList
      aria-label={translate("task.namedList", { name })}
      className="-mt-1 mb-1 ml-6.5 pt-0.5 [--bot:var(--color-ink-secondary)] [--line:var(--color-hairline)]"
    >
      <TreeButton
        disabled={isWorking}
        title={isWorking ? translate("task.newBusy") : undefined}
        className="disabled:opacity-45"
        onClick={startThread}
      >
        <Plus className="size-3.5" />
        {translate("task.newShort")}
      </TreeButton>
      {shown.map((thread) => (
        <ThreadRow
          key={thread.threadId}
          thread={thread}
          ownerId={id}
          isCurrent={isSelected && thread.threadId === threadId}
          isCompact={isCompact}
          actions={actions}
        />
      ))}
      {query === "" && shown.length < threads.length && (
        <TreeButton onClick={() => setShowsAll(true)}>
          {translate("task.showAll", { count: threads.length })}
        </TreeButton>
      )}
    </TreeList>
  );
}
