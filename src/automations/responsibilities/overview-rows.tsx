import type { ReactNode } from "react";

export interface OverviewRowProps {
  readonly title: string;
  readonly detail: string;
  readonly trailing?: ReactNode;
}

export function OverviewRow({ title, detail, trailing }: OverviewRowProps) {
  return (
    <li className="flex items-center gap-3 border-t py-2 first:border-t-0">
      <div className="min-w-0 flex-1">
        <p className="truncate font-medium" title={title}>
          {title}
        </p>
        <p className="truncate text-ink-secondary text-sm" title={detail}>
          {detail}
        </p>
      </div>
      {trailing}
    </li>
  );
}

/** The text that an empty card shows in place of rows. */
export function OverviewNote({ children }: { readonly children: ReactNode }) {
  return <p className="text-ink-secondary">{children}</p>;
}
