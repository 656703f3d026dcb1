import type { ReactNode } from "react";
import { classNames } from "./class-names";

export interface EmptyPageProps {
  readonly icon: ReactNode;
  readonly title: string;
  readonly text: ReactNode;
  /** Content below the text that offers a next step, such as a button. */
  readonly children?: ReactNode;
  /** Smaller layout for a side panel, centred in a flex column. */
  readonly compact?: boolean;
}

/** Fills a page that has nothing to show, or that could not load. */
export function EmptyPage({ icon, title, text, children, compact = false }: EmptyPageProps) {
  return (
    <div className={classNames("flex flex-col items-center text-center", compact ? "m-auto gap-1 p-6" : "gap-2 py-16")}>
      <span className={classNames("mb-2 text-ink-tertiary", compact ? "*:size-6!" : "*:size-7!")}>{icon}</span>
      <h2 className={compact ? "font-medium" : "font-semibold text-xl"}>{title}</h2>
      <p className={classNames("max-w-100 text-balance text-ink-secondary", compact && "text-sm")}>{text}</p>
      {children && <div className="mt-3">{children}</div>}
    </div>
  );
}
