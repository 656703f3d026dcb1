import { SquareDashedMousePointer, X } from "lucide-react";
import { useSessionValue } from "../../session-context";
import { useAgentChat, useAgentState } from "../chat/agent-chat";
import { selectionContext } from "../chat/selection-context";

/** The label of the selection that is sent with the prompt, with a button to remove it. */
export function SelectionChip({ onRemove }: { readonly onRemove: () => void }) {
  const { agent } = useAgentChat();
  const label = useSessionValue((session) => selectionContext(session)?.label);
  const detail = useSessionValue((session) => selectionContext(session)?.detail);
  const droppedContext = useAgentState((state) => state.droppedContext);
  if (detail === undefined || detail === droppedContext) return null;
  return (
    <p
      title={detail}
      className="mx-1 mt-0.5 flex h-chip w-fit max-w-[calc(100%-0.5rem)] items-center gap-1.25 rounded-sm bg-raised pl-1.75 text-ink-secondary text-sm"
    >
      <SquareDashedMousePointer className="size-3.5 flex-none" />
      <span className="truncate">{label}</span>
      <button
        type="button"
        aria-label="Don't include the selection"
        title="Don't include the selection"
        className="grid h-full w-6 flex-none place-items-center rounded-sm transition-colors hover:bg-raised-hover hover:text-ink"
        onClick={() => {
          agent.set({ droppedContext: detail });
          onRemove();
        }}
      >
        <X className="size-3" />
      </button>
    </p>
  );
}
