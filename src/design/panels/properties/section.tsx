import { type ReactNode, useId } from "react";

interface SectionProps {
  readonly title: string;
  /** One icon toggle, or a small group of them. */
  readonly action?: ReactNode;
  readonly children?: ReactNode;
}

/** The frame of every section of the properties panel. */
export function Section({ title, action, children }: SectionProps) {
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} className="flex flex-col gap-2 border-b p-3 last:border-b-0">
      <div className="flex h-6 items-center justify-between gap-2">
        <h2 id={titleId} className="truncate font-semibold text-2xs text-ink-secondary uppercase tracking-wider">
          {title}
        </h2>
        {action && <div className="-me-1.5 flex flex-none">{action}</div>}
      </div>
      {children}
    </section>
  );
}

/** A quiet line that explains a section or a control. */
export function Note({ children }: { readonly children: ReactNode }) {
  return <p className="text-pretty text-ink-secondary text-xs">{children}</p>;
}

/** Fields of equal width, two to a row. */
export function FieldPairs({ children }: { readonly children: ReactNode }) {
  return <div className="grid min-w-0 flex-1 grid-cols-2 gap-2">{children}</div>;
}
