import { ChevronLeft, X } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent } from "react";
import { translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { pushBackHandler } from "@/lib/overlays/back-handlers";
import { useReturnFocus } from "@/lib/overlays/use-return-focus";
import { IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";

export interface SidePanelProps {
  readonly label: string;
  readonly title: ReactNode;
  readonly closeLabel: string;
  readonly className?: string;
  readonly onClose: () => void;
  readonly children: ReactNode;
}

/** A panel beside a room. In a narrow window it covers the room. */
export function SidePanel({ label, title, closeLabel, className, onClose, children }: SidePanelProps) {
  const isPhone = useIsPhoneLayout();
  const close = useEffectEvent(onClose);
  useReturnFocus();
  // The phone's back button must return to the room, not leave it.
  useEffect(() => (isPhone ? pushBackHandler(() => close()) : undefined), [isPhone]);
  return (
    <aside
      aria-label={label}
      className={classNames(
        "flex min-h-0 flex-none flex-col border-l bg-app max-lg:absolute max-lg:inset-0 max-lg:z-10 max-lg:w-full! max-lg:border-l-0",
        className,
      )}
    >
      <header className="flex min-h-13.5 flex-none items-center gap-2 border-b pr-3 pl-4 phone:pl-2">
        {isPhone && <IconButton icon={<ChevronLeft />} label={translate("rooms.backToRoom")} onClick={onClose} />}
        <h2 className="flex min-w-0 flex-1 items-baseline gap-2 font-semibold">{title}</h2>
        {!isPhone && <IconButton icon={<X />} label={closeLabel} onClick={onClose} />}
      </header>
      {children}
    </aside>
  );
}
