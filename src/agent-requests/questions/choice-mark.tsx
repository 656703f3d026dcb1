import { Check } from "lucide-react";
import { classNames } from "@/ui/class-names";

/** A radio mark for single choice, a checkbox mark for multiple choice. */
export function ChoiceMark({ checked, multi }: { readonly checked: boolean; readonly multi: boolean }) {
  return (
    <span
      aria-hidden="true"
      className={classNames(
        "grid size-4 flex-none place-items-center border",
        multi ? "rounded-xs" : "rounded-full",
        checked ? "border-accent bg-accent text-accent-ink" : "border-control",
      )}
    >
      {checked && (multi ? <Check className="size-3" /> : <i className="size-1.5 rounded-full bg-accent-ink" />)}
    </span>
  );
}
