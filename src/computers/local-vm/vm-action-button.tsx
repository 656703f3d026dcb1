import { Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "@/ui";
import type { LocalVm, VmAction } from "./use-local-vm";

const DELETING: readonly VmAction[] = ["remove", "recreate"];

export interface VmActionButtonProps {
  readonly vm: LocalVm;
  readonly action: VmAction;
  /** Use "accent" for the next step of the setup. */
  readonly variant?: "raised" | "accent";
  readonly children: ReactNode;
}

/** Changes the Local VM. All such buttons are disabled while one of them works. */
export function VmActionButton({ vm, action, variant, children }: VmActionButtonProps) {
  const { runningAction } = vm;
  return (
    <Button
      variant={variant}
      icon={DELETING.includes(action) && <Trash2 className="text-danger" />}
      busy={runningAction === action}
      disabled={runningAction !== undefined && runningAction !== action}
      onClick={() => vm.run(action)}
    >
      {children}
    </Button>
  );
}
