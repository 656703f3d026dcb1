import type { ReactNode } from "react";

export interface EmptyPageProps {
  readonly icon: ReactNode;
  readonly title: string;
  readonly text: ReactNode;
  /** A way on, such as a button. */
  readonly children?: ReactNode;
}

/** Fills a page that has nothing to show, or that could not load. */
export function EmptyPage({ icon, title, text, children }: EmptyPageProps) {
  return (
    <div className="flex flex-col items-center gap-2 py-16 text-center">
      <span className="mb-2 text-ink-tertiary *:size-7!">{icon}</span>
      <h2 className="font-semibold text-xl">{title}</h2>
      <p className="max-w-100 text-balance text-ink-secondary">{text}</p>
      {children && <div className="mt-3">{children}</div>}
    </div>
  );
}
