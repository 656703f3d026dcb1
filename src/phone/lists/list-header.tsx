import type { ReactNode } from "react";

/** The heading of a group in a phone list. */
export function ListHeader({ children }: { readonly children: ReactNode }) {
  return <h2 className="flex h-9 items-end gap-1.5 px-5 pb-1.5 font-medium text-ink-secondary text-xs">{children}</h2>;
}

/** The text that is shown if a list is empty. */
export function QuietLine({ children }: { readonly children: ReactNode }) {
  return <p className="px-5 py-4 text-ink-secondary">{children}</p>;
}
