import type { ReactNode } from "react";
import { classNames } from "@/ui/class-names";

export interface ResultFrameProps {
  readonly testId: string;
  readonly className?: string;
  readonly children: ReactNode;
}

/** The bordered box around every tool result view. */
export function ResultFrame({ testId, className, children }: ResultFrameProps) {
  return (
    <div data-testid={testId} className={classNames("overflow-hidden rounded-lg border bg-code", className)}>
      {children}
    </div>
  );
}
