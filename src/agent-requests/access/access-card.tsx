import type { ReactNode } from "react";

export interface AccessCardProps {
  readonly label: string;
  readonly icon: ReactNode;
  readonly badge?: ReactNode;
  readonly close?: ReactNode;
  /** A status line that says what the card is waiting for, such as a sign-in. */
  readonly status?: ReactNode;
  readonly action?: ReactNode;
  readonly isTourAnchor?: boolean;
  readonly children: ReactNode;
}

/** The common layout of the cards on which a bot asks for access. */
export function AccessCard({ label, icon, badge, close, status, action, isTourAnchor, children }: AccessCardProps) {
  return (
    <section
      aria-label={label}
      data-tour={isTourAnchor ? "connector" : undefined}
      className="flex w-full max-w-140 flex-col gap-3 rounded-lg border bg-card p-3.5"
    >
      <div className="flex items-start gap-3">
        <span
          aria-hidden="true"
          className="grid size-8 flex-none place-items-center rounded-md bg-warning-tint font-semibold text-warning"
        >
          {icon}
        </span>
        <div className="min-w-0 flex-1">
          <div className="flex items-start gap-2">
            <h3 className="flex min-w-0 flex-1 flex-wrap items-center gap-2 font-medium">
              <span className="wrap-anywhere min-w-0">{label}</span>
              {badge}
            </h3>
            {close && <span className="-my-1 flex phone:-my-3">{close}</span>}
          </div>
          <div className="wrap-anywhere text-ink-secondary">{children}</div>
        </div>
      </div>
      {(status || action) && (
        <footer className="flex flex-wrap items-center justify-between gap-2">
          <span role="status" className="flex items-center gap-1.5 text-ink-secondary text-sm">
            {status}
          </span>
          {action}
        </footer>
      )}
    </section>
  );
}
