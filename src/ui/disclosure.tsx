import { ChevronRight } from "lucide-react";
import type { ReactNode } from "react";

export interface DisclosureProps {
  readonly label: ReactNode;
  readonly startsOpen?: boolean;
  readonly children: ReactNode;
}

/** Secondary controls behind a quiet heading. They stay mounted while it is closed, so that typed text is kept. */
export function Disclosure({ label, startsOpen = false, children }: DisclosureProps) {
  return (
    <details className="group/disclosure" open={startsOpen}>
      <summary className="flex min-h-chip w-fit list-none items-center gap-1 rounded-sm text-ink-secondary transition-colors hover:text-ink phone:min-h-control">
        <ChevronRight className="size-3.5 transition-transform group-open/disclosure:rotate-90" />
        {label}
      </summary>
      <div className="grid grid-cols-1 gap-3 pt-2">{children}</div>
    </details>
  );
}
