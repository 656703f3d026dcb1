import type { ComponentProps, ReactNode } from "react";
import { classNames } from "@/ui/class-names";

export interface TreeItemProps extends ComponentProps<"li"> {
  /** How it hangs on the line: by a short branch, by the knot of the open thread, or not at all. */
  readonly joint?: "branch" | "knot" | "none";
}

const JOINTS = {
  branch: "before:top-(--joint) before:-left-4.25 before:h-px before:w-2.75 before:bg-(--line)",
  knot: "before:top-(--joint) before:-translate-y-1/2 before:-left-4.75 before:z-1 before:size-1.5 before:rounded-full before:bg-(--bot) before:ring-3 before:ring-panel phone:before:ring-app",
  none: "before:hidden",
};

/** An entry of a list that hangs on a line in the colour of the bot. The line ends at the last one. */
export function TreeItem({ joint = "branch", className, ...itemProps }: TreeItemProps) {
  return (
    <li
      className={classNames(
        "relative before:absolute after:absolute after:top-0 after:bottom-0 after:-left-4.25 after:w-px after:bg-(--line) last:after:bottom-auto last:after:h-(--joint)",
        JOINTS[joint],
        className,
      )}
      {...itemProps}
    />
  );
}

/** The list around such entries. `--joint` is the middle of an entry's first line. */
export function TreeList({ className, ...listProps }: ComponentProps<"ul">) {
  return <ul className={classNames("pl-4.25 [--joint:0.875rem] phone:[--joint:1.375rem]", className)} {...listProps} />;
}

/** A few words between the entries. */
export function TreeHeading({ children }: { readonly children: ReactNode }) {
  return (
    <TreeItem joint="none" className="px-2.5 pt-1.5 pb-0.5 text-ink-secondary text-xs only:after:hidden">
      {children}
    </TreeItem>
  );
}

/** An entry that is a plain button. */
export function TreeButton({ className, ...buttonProps }: ComponentProps<"button">) {
  return (
    <TreeItem>
      <button
        type="button"
        className={classNames(
          "-outline-offset-2 flex h-control w-full items-center gap-1.75 rounded-sm px-2.5 text-start text-ink-secondary transition-colors hover:bg-raised/60 hover:text-ink phone:h-11",
          className,
        )}
        {...buttonProps}
      />
    </TreeItem>
  );
}
