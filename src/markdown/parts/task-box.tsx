import { Square, SquareCheck } from "lucide-react";
import { translate } from "@/lib/language/translate";

/** Stands before a task in place of its bullet. The browser's own box is too faint to read when it cannot be changed. */
export function TaskBox({ isDone }: { readonly isDone: boolean }) {
  return (
    <span className="absolute -start-5.5 top-0 flex h-lh items-center">
      <input
        type="checkbox"
        aria-label={translate("toolDetail.completed")}
        checked={isDone}
        disabled
        className="sr-only"
      />
      {isDone ? <SquareCheck className="size-4 text-success" /> : <Square className="size-4 text-ink-tertiary" />}
    </span>
  );
}
