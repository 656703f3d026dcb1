import type { ReactNode } from "react";
import { classNames } from "@/ui/class-names";

interface RowPartProps {
  readonly className?: string;
  readonly children: ReactNode;
}

/**
 * The buttons of a row (an element of the class `group/row`). They show while it is pointed at or has the keyboard,
 * in the place of its marks; a finger always sees both.
 */
export function RowTools({ className, children }: RowPartProps) {
  return (
    <span
      className={classNames(
        "absolute inset-y-0 right-1 flex flex-none items-center opacity-0 transition-opacity",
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
        "flex flex-none items-center gap-1.5 transition-opacity",
        "pointer-fine:group-hover/row:opacity-0 pointer-fine:group-has-[:focus-visible]/row:opacity-0",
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
