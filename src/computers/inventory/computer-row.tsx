import { Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { Button, StatusTag } from "@/ui";
import type { InventoryState } from "./computer-inventory";
import { type ComputerState, stateTone, vmStateLabel } from "./computer-state";

export interface ComputerRowProps {
  readonly title: string;
  readonly state: ComputerState;
  /** Lines below the title. */
  readonly details: ReactNode;
  /** The row's `ChangeButton`s. */
  readonly children?: ReactNode;
}

export function ComputerRow({ title, state, details, children }: ComputerRowProps) {
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 border-t py-3 first:border-t-0 first:pt-0 last:pb-0">
      <div className="min-w-48 flex-1">
        <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <span className="wrap-anywhere font-medium">{title}</span>
          <StatusTag tone={stateTone(state)}>{vmStateLabel(state)}</StatusTag>
        </div>
        <div className="wrap-anywhere mt-0.5 text-ink-secondary text-sm">{details}</div>
      </div>
      {children && <div className="flex flex-none gap-2">{children}</div>}
    </li>
  );
}

export interface ChangeButtonProps {
  readonly inventory: InventoryState<unknown>;
  /** The key of the computer that the button changes. */
  readonly computer: string;
  readonly action: "sleep" | "delete";
  /** Whether the computer's state allows the action. */
  readonly isAllowed: boolean;
  /** The tooltip: what the button does, or why it is disabled. */
  readonly title: string;
  readonly onClick: () => void;
  readonly children: ReactNode;
}

/** Changes one computer of an inventory. It is disabled while the list loads and while another change runs. */
export function ChangeButton(props: ChangeButtonProps) {
  const { inventory, computer, action, isAllowed, title, onClick, children } = props;
  const { change, isLoading } = inventory;
  const isRunning = change?.key === computer && change.action === action;
  return (
    <Button
      icon={action === "delete" && <Trash2 className="text-danger" />}
      busy={isRunning}
      disabled={!isRunning && (isLoading || change !== undefined || !isAllowed)}
      title={title}
      onClick={onClick}
    >
      {children}
    </Button>
  );
}
