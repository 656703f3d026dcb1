import type { ComponentProps } from "react";
import { classNames } from "@/ui/class-names";

/** The classes of an element around a `RowButton`. */
export const PRESSABLE_ROW =
  "relative select-none transition-colors has-[[data-row-button]:active]:bg-raised [-webkit-touch-callout:none]";

/**
 * The button that covers a whole row. It contains only the row's name, so that screen readers and voice control use
 * nothing else as the button's name.
 */
export function RowButton({ className, ...props }: ComponentProps<"button">) {
  return (
    <button
      type="button"
      data-row-button=""
      className={classNames(
        "min-w-0 truncate text-left after:absolute after:inset-0 after:-outline-offset-2 after:outline-focus focus-visible:outline-none focus-visible:after:outline-2",
        className,
      )}
      {...props}
    />
  );
}
