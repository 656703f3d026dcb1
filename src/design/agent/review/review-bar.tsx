import { onFirstClick } from "@shared/input/repeated-input";
import { ChevronLeft, ChevronRight } from "lucide-react";
import type { MouseEvent } from "react";
import { Button, IconButton } from "@/ui";
import { findCanvasElement } from "../../canvas/measure";
import { useAgentChat, useAgentState } from "../chat/agent-chat";
import { keepOrUndoLastTurn, showChange, undoChange } from "../chat/settle-turn";
import { continuePrompt } from "../use-typing-after-click";
import type { ChangeKind, ReviewChange } from "./review-changes";
import { useReview } from "./use-review";

const CHANGE_LABELS: Readonly<Record<ChangeKind, { readonly label: string; readonly dot: string }>> = {
  added: { label: "Added", dot: "bg-success" },
  changed: { label: "Changed", dot: "bg-accent" },
  removed: { label: "Removed", dot: "bg-danger" },
};

/** A toolbar to step through the changes of the last reply, and to keep or undo each of them. */
export function ReviewBar() {
  const chat = useAgentChat();
  const isRunning = useAgentState(({ run }) => run !== null);
  const { changes, index } = useReview();
  const change = changes[index];
  if (!change || isRunning) return null;

  const showChangeAt = (to: number) => showChange(chat, changes, (to + changes.length) % changes.length);
  const { label, dot } = CHANGE_LABELS[change.kind];
  return (
    <div className="pointer-events-none absolute inset-x-4 top-12 flex justify-center">
      <div
        role="toolbar"
        data-covers-canvas-top=""
        aria-label="Changes from this reply"
        className="pointer-events-auto flex min-w-0 items-center gap-1 rounded-lg bg-card p-1 text-ink shadow-md"
        // The buttons must not keep the focus after a click: holding Space to pan the canvas would press "Undo this"
        // again, and undo another change.
        onMouseDown={focusPromptOrCanvas}
      >
        <span className="flex-none pr-1 pl-2 text-ink-secondary max-[1300px]:hidden">Changes from this reply</span>
        <IconButton icon={<ChevronLeft />} label="Previous change" onClick={() => showChangeAt(index - 1)} />
        <span className="flex-none text-ink-secondary tabular-nums">
          {index + 1} of {changes.length}
        </span>
        <IconButton icon={<ChevronRight />} label="Next change" onClick={() => showChangeAt(index + 1)} />
        <Button
          variant="plain"
          title="Show it on the canvas"
          className="min-w-0 flex-shrink! font-normal!"
          onClick={() => showChangeAt(index)}
        >
          <i aria-hidden="true" className={`size-1.5 flex-none rounded-full ${dot}`} />
          <span className="flex-none">{label}</span>
          <ChangeName change={change} />
        </Button>
        <span className="mx-0.5 h-4 w-px flex-none bg-hairline" />
        <Button
          variant="plain"
          title="Put this one back as it was before the reply"
          onClick={onFirstClick(() => undoChange(chat, change))} // A second click would undo the next change.
        >
          Undo this
        </Button>
        <Button
          variant="plain"
          title="Undo everything this reply changed"
          onClick={() => keepOrUndoLastTurn(chat, "undone")}
        >
          Undo reply
        </Button>
        <Button title="Keep every change (clears the outlines)" onClick={() => keepOrUndoLastTurn(chat, "kept")}>
          Keep all
        </Button>
      </div>
    </div>
  );
}

function focusPromptOrCanvas(event: MouseEvent): void {
  if (continuePrompt(event)) return;
  event.preventDefault(); // The button would take the focus.
  findCanvasElement()?.focus({ preventScroll: true });
}

/** The name of the changed board or layer. Long board names are truncated, so that the layer's name stays readable. */
function ChangeName({ change: { boardName, node, name, kind } }: { readonly change: ReviewChange }) {
  const detail = node !== null ? ` › ${name}` : kind === "changed" ? " (size or place)" : "";
  return (
    <span className="flex max-w-60 min-w-0 whitespace-pre text-ink">
      <span className="min-w-0 truncate">{boardName}</span>
      {detail && <span className="max-w-45 flex-none overflow-hidden text-ellipsis">{detail}</span>}
    </span>
  );
}
