import { ChevronDown, ChevronRight } from "lucide-react";
import { translate } from "@/lib/language/translate";

export interface FoldButtonProps {
  /** The name of the bot or group, for the accessible label. */
  readonly name: string;
  readonly isOpen: boolean;
  readonly onToggle: () => void;
}

export function FoldButton({ name, isOpen, onToggle }: FoldButtonProps) {
  return (
    <button
      type="button"
      aria-expanded={isOpen}
      aria-label={translate(isOpen ? "task.collapseNamed" : "task.expandNamed", { name })}
      className="-mx-0.5 grid size-6 flex-none place-items-center rounded-sm text-ink-tertiary transition-colors hover:bg-raised-hover hover:text-ink"
      onClick={onToggle}
    >
      {isOpen ? <ChevronDown className="size-3.5" /> : <ChevronRight className="size-3.5" />}
    </button>
  );
}
