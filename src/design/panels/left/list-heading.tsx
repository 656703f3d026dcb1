import type { ReactNode } from "react";

/** The heading of a list in the left panel, with a button or menu next to it. */
export function ListHeading({ title, children }: { readonly title: string; readonly children?: ReactNode }) {
  return (
    <div className="flex h-11 flex-none items-center justify-between ps-4 pe-2 pt-1">
      <h2 className="font-semibold text-2xs text-ink-secondary uppercase tracking-wider">{title}</h2>
      {children}
    </div>
  );
}
