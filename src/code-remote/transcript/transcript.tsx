import type { IdeChatEntry } from "@shared/code-remote/records";
import { Fragment, memo, useMemo } from "react";
import { IdeChatItem } from "./chat-item";
import type { ChatItemActions } from "./chat-item-actions";
import { groupWorkSteps, indexAfterSeen } from "./transcript-rows";
import { IdeWorkSteps } from "./work-block";

interface IdeTranscriptProps {
  readonly items: readonly IdeChatEntry[];
  /** The key of the last item that is not new. */
  readonly seen: string | null;
  /** Whether the agent is running or starting. */
  readonly isActive: boolean;
  readonly actions: ChatItemActions;
}

export const IdeTranscript = memo(function IdeTranscript({ items, seen, isActive, actions }: IdeTranscriptProps) {
  const rows = useMemo(() => groupWorkSteps(items), [items]);
  const firstNew = useMemo(() => indexAfterSeen(items, seen), [items, seen]);
  const firstNewRow = firstNew < 0 ? undefined : rows.findLast(({ start }) => start <= firstNew);
  const lastBlock = rows.findLast(({ kind }) => kind === "work");
  return rows.map((row) => (
    <Fragment key={row.key}>
      {row === firstNewRow && <NewItemsMarker />}
      {row.kind === "work" ? (
        <IdeWorkSteps steps={row.steps} isLive={isActive && row === lastBlock} actions={actions} />
      ) : (
        <IdeChatItem item={row.item} actions={actions} />
      )}
    </Fragment>
  ));
});

function NewItemsMarker() {
  return (
    <p className="flex items-center gap-3 font-medium text-accent-text text-sm before:h-px before:flex-1 before:bg-accent after:h-px after:flex-1 after:bg-accent">
      New since you left
    </p>
  );
}
