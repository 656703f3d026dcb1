import { Square, SquareCheck } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { useLanguage } from "@/lib/language/use-language";

/** The checkbox of a task list item. It shows an icon, because a disabled native checkbox is too faint. */
export function TaskBox({ isDone }: { readonly isDone: boolean }) {
  useLanguage();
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
