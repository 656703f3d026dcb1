import { type ReactNode, useId } from "react";
import { Plate } from "@/ui";

export interface OverviewCardProps {
  readonly icon: ReactNode;
  readonly title: string;
  readonly hint: string;
  /** Shown to the right of the title, or below it if there is no room. */
  readonly action?: ReactNode;
  readonly children: ReactNode;
}

export function OverviewCard({ icon, title, hint, action, children }: OverviewCardProps) {
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} className="flex min-w-0 flex-col rounded-xl border bg-panel p-4">
      <div className="flex min-h-control flex-wrap items-center gap-x-2.5 gap-y-1">
        <div className="flex min-w-0 flex-auto items-center gap-2.5">
          <Plate size="medium">{icon}</Plate>
          <h2 id={titleId} className="min-w-0 font-semibold text-lg">
            {title}
          </h2>
        </div>
        {action}
      </div>
      <p className="mt-1 mb-3 text-ink-secondary">{hint}</p>
      {children}
    </section>
  );
}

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
  return <p className="rounded-lg border border-dashed px-4 py-5 text-center text-ink-secondary">{children}</p>;
}
