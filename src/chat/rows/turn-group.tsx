import { Check } from "lucide-react";
import type { ReactNode } from "react";
import { FoldPill } from "./fold-pill";

export interface TurnGroupProps {
  readonly label: string;
  readonly forceOpen?: boolean;
  readonly children: () => ReactNode;
}

/** A turn's progress texts, collapsed into one line. */
export function TurnGroup({ label, forceOpen, children }: TurnGroupProps) {
  return (
    <FoldPill
      forceOpen={forceOpen}
      title={(isOpen) => (isOpen ? "Hide progress messages" : "Show progress messages")}
      summary={
        <>
          <Check className="size-3" />
          <span className="truncate">{label}</span>
        </>
      }
    >
      {children}
    </FoldPill>
  );
}
