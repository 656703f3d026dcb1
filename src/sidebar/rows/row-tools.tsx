import type { ReactNode } from "react";
import { classNames } from "@/ui/class-names";

interface RowPartProps {
  readonly className?: string;
  readonly children: ReactNode;
}

/**
 * The action buttons of a row (an element with the class `group/row`). They replace `RowMarks` on hover or keyboard
 * focus; touch devices always show both. While hidden they take no space and must not cover another button.
 */
export function RowTools({ className, children }: RowPartProps) {
  return (
    <span
      className={classNames(
        "absolute right-0 flex flex-none items-center opacity-0 transition-opacity",
        "group-hover/row:static group-has-[:focus-visible]/row:static has-aria-expanded:static",
        "group-hover/row:opacity-100 group-has-[:focus-visible]/row:opacity-100 has-aria-expanded:opacity-100",
        "pointer-coarse:static pointer-coarse:opacity-70",
        className,
      )}
    >
      {children}
    </span>
  );
}

export function RowMarks({ className, children }: RowPartProps) {
  return (
    <span
      className={classNames(
        "flex flex-none items-center gap-1.5",
        "pointer-fine:group-hover/row:hidden pointer-fine:group-has-[:focus-visible]/row:hidden",
        className,
      )}
    >
      {children}
    </span>
  );
}

export function UnreadDot({ label }: { readonly label: string }) {
  return <i role="img" aria-label={label} title={label} className="size-1.5 flex-none rounded-full bg-accent" />;
}
