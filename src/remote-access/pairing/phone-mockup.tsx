import { BatteryMedium, Check, X } from "lucide-react";
import type { ReactNode } from "react";
import { currentBrand } from "@/lib/brand/brand";
import { BotAvatar } from "@/mascot";
import { classNames } from "@/ui/class-names";

const NIBB = { id: "nibb", name: "Nibb", color: "green" };

/** A decorative phone with a chat that needs an approval. */
export function PhoneMockup({ className }: { readonly className?: string }) {
  return (
    <div aria-hidden="true" className={classNames("relative w-42 select-none text-2xs", className)}>
      <div className="absolute inset-x-2 inset-y-8 rounded-full bg-accent opacity-25 blur-2xl" />
      <div className="relative flex h-80 flex-col gap-2 rounded-[28px] border-4 border-control bg-card p-2.5 shadow-md">
        <div className="flex items-center justify-between px-1.5 font-semibold">
          9:41
          <span className="h-3.5 w-11 rounded-full bg-raised-hover" />
          <BatteryMedium className="size-4" />
        </div>
        <div className="flex items-center gap-1.5 border-b pb-1.5 font-semibold">
          <BotAvatar bot={NIBB} size={16} state="happy" animated={false} trackPointer={false} label="" />
          Nibb
          <span className="size-1.5 rounded-full bg-success" />
        </div>
        <Bubble className="self-end bg-raised">Book the 3 pm slot</Bubble>
        <Bubble className="self-start bg-inset">Found it. Confirm the booking?</Bubble>
        <div className="rounded-lg border p-2">
          <div className="fact font-medium text-2xs">Run: book-slot</div>
          <div className="truncate text-ink-secondary">salon.example · 3:00 pm</div>
          <div className="mt-1.5 flex gap-1">
            <MockChip className="bg-accent text-accent-ink" icon={<Check className="size-2.5" />}>
              Allow
            </MockChip>
            <MockChip className="bg-raised" icon={<X className="size-2.5" />}>
              Deny
            </MockChip>
          </div>
        </div>
        <div className="mt-auto truncate rounded-full border px-2.5 py-1 text-ink-secondary">
          Message {currentBrand().name}
        </div>
      </div>
    </div>
  );
}

interface PieceProps {
  readonly className: string;
  readonly icon?: ReactNode;
  readonly children: ReactNode;
}

function Bubble({ className, children }: PieceProps) {
  return <div className={classNames("max-w-28 rounded-lg px-2 py-1", className)}>{children}</div>;
}

function MockChip({ className, icon, children }: PieceProps) {
  return (
    <span className={classNames("flex items-center gap-0.5 rounded-full px-2 py-0.5 font-medium", className)}>
      {icon}
      {children}
    </span>
  );
}
