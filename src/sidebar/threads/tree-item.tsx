import type { ComponentProps, ReactNode } from "react";
import { classNames } from "@/ui/class-names";

export interface TreeItemProps extends ComponentProps<"li"> {
  /** The connector to the tree line: a short branch, a dot for the open thread, or none. */
  readonly joint?: "branch" | "knot" | "none";
}

const JOINTS = {
  branch: "before:top-(--joint) before:-left-4.25 before:h-px before:w-2.75 before:bg-(--line)",
  knot: "before:top-(--joint) before:-translate-y-1/2 before:-left-4.75 before:z-1 before:size-1.5 before:rounded-full before:bg-(--bot) before:ring-3 before:ring-panel",
  none: "before:hidden",
};

/** A list item attached to a vertical tree line in the bot's colour. The line ends at the last item. */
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

/** The list for `TreeItem`s. `--joint` is the vertical centre of an item's first line. */
export function TreeList({ className, ...listProps }: ComponentProps<"ul">) {
  return <ul className={classNames("pl-4.25 [--joint:0.875rem]", className)} {...listProps} />;
}

export function TreeHeading({ children }: { readonly children: ReactNode }) {
  return (
    <TreeItem joint="none" className="px-2.5 pt-1.5 pb-0.5 text-ink-secondary text-xs only:after:hidden">
      {children}
    </TreeItem>
  );
}

export function TreeButton({ className, ...buttonProps }: ComponentProps<"button">) {
  return (
    <TreeItem>
      <button
        type="button"
        className={classNames(
          "-outline-offset-2 flex h-control w-full items-center gap-1.75 rounded-sm px-2.5 text-start text-ink-secondary transition-colors hover:bg-raised/60 hover:text-ink",
          className,
        )}
        {...buttonProps}
      />
    </TreeItem>
  );
}
