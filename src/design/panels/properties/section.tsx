import { type ReactNode, useId } from "react";

interface SectionProps {
  readonly title: string;
  /** A toggle button, or a small group of them, next to the title. */
  readonly action?: ReactNode;
  readonly children?: ReactNode;
}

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

/** A secondary line of text that explains a section or a control. */
export function Note({ children }: { readonly children: ReactNode }) {
  return <p className="text-pretty text-ink-secondary text-xs">{children}</p>;
}

/** Arranges fields of equal width in two columns. */
export function FieldPairs({ children }: { readonly children: ReactNode }) {
  return <div className="grid min-w-0 flex-1 grid-cols-2 gap-2">{children}</div>;
}

/** A row with a label and a control. The control needs an accessible name of its own. */
export function LabeledRow({ label, children }: { readonly label: string; readonly children: ReactNode }) {
  return (
    <div className="grid min-h-control grid-cols-[4.5rem_minmax(0,1fr)] items-center gap-2 text-sm">
      <span title={label} className="truncate text-ink-secondary">
        {label}
      </span>
      {children}
    </div>
  );
}
