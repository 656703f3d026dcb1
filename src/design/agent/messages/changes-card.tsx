import { Minus, Pencil, Plus } from "lucide-react";
import type { ReactNode } from "react";
import { countOf } from "@/lib/text/count-of";
import { Button } from "@/ui";
import { useAgentChat } from "../chat/agent-chat";
import type { ChangesRow } from "../chat/rows";
import { settleTurnChanges, showBoardUncovered } from "../chat/settle-turn";
import type { TurnChange } from "../review/turn-changes";
import { continuePrompt } from "../use-typing-after-click";
import { changesSummary } from "./texts";

const KINDS: Readonly<Record<TurnChange["kind"], { readonly icon: ReactNode; readonly word: string }>> = {
  new: { icon: <Plus className="size-3.5 flex-none text-success" />, word: "new" },
  changed: { icon: <Pencil className="size-3.5 flex-none text-accent-text" />, word: "edited" },
  removed: { icon: <Minus className="size-3.5 flex-none text-danger" />, word: "removed" },
};

/** Lists the changes of a turn, with buttons to keep or undo them. */
export function ChangesCard({ row: { id, changes, isPartial, status } }: { readonly row: ChangesRow }) {
  const chat = useAgentChat();
  const layers = changes.reduce((sum, change) => sum + (change.layers ?? 0), 0);
  const summary = changesSummary(changes);
  return (
    <section
      aria-label={summary}
      data-keys-to-canvas=""
      className="overflow-clip rounded-lg border"
      onMouseDown={continuePrompt}
    >
      <header className="flex min-h-10 items-center gap-2 py-1.5 pr-2 pl-3">
        <p className="min-w-0 flex-1 truncate">
          <span className="font-medium">{summary}</span>
          <span className="text-ink-secondary">
            {layers > 0 && ` · ${countOf(layers, "layer")}`}
            {status !== "pending" && ` · ${status}`}
          </span>
        </p>
        {status === "pending" && (
          <>
            <Button variant="plain" onClick={() => settleTurnChanges(chat, id, "undone")}>
              Undo all
            </Button>
            <Button onClick={() => settleTurnChanges(chat, id, "kept")}>Keep</Button>
          </>
        )}
      </header>
      {isPartial && (
        <p className="px-3 pb-2 text-ink-secondary text-sm">
          Earlier changes of this turn are not included. "Undo all" leaves them.
        </p>
      )}
      <ul className="max-h-52 overflow-y-auto border-t py-1">
        {changes.map((change) => (
          <li key={change.id} className="flex min-h-control items-center gap-2 pr-2 pl-3">
            {KINDS[change.kind].icon}
            <span className="min-w-0 truncate">{change.name}</span>
            <span className="min-w-0 flex-1 truncate text-ink-secondary text-sm">
              {change.detail ?? KINDS[change.kind].word}
            </span>
            {change.id && change.kind !== "removed" && (
              <Button
                variant="plain"
                aria-label={`Show ${change.name}`}
                className="text-sm"
                onClick={() => showBoardUncovered(chat, change.id)}
              >
                Show
              </Button>
            )}
          </li>
        ))}
      </ul>
    </section>
  );
}
