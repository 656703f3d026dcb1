import { X } from "lucide-react";
import type { ReactNode } from "react";
import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { translate } from "@/lib/language/translate";
import { IconButton } from "./button";
import { classNames } from "./class-names";
import { ModalLayer } from "./modal-layer";

const WIDTHS = { medium: "max-w-140", wide: "max-w-160" };

export interface SideSheetProps {
  /** The sheet's accessible name. */
  readonly label: string;
  readonly title: ReactNode;
  readonly description?: ReactNode;
  readonly width?: keyof typeof WIDTHS;
  /** Called on Escape, the close button, the phone's back button and a backdrop press. */
  readonly onClose: () => void;
  readonly closeLabel?: string;
  readonly isCloseDisabled?: boolean;
  /** Buttons beside the close button. */
  readonly actions?: ReactNode;
  readonly children: ReactNode;
  readonly footer?: ReactNode;
}

/** A modal sheet at the right edge, open while it is mounted. It shows the details of one item of a page. */
export function SideSheet({
  label,
  title,
  description,
  width = "medium",
  onClose,
  closeLabel = translate("common.close"),
  isCloseDisabled,
  actions,
  children,
  footer,
}: SideSheetProps) {
  const isBelowCaption = useCapabilities().capabilities.windowChrome === "win-caption";
  return (
    <ModalLayer
      role="dialog"
      aria-modal="true"
      aria-label={label}
      onClose={onClose}
      // The header of the page below may be the window's drag region, which would swallow clicks.
      backdropClassName="justify-end [app-region:no-drag]"
      className={classNames(
        "flex h-full w-full flex-col bg-card pb-[env(safe-area-inset-bottom)] shadow-lg",
        "transition-[opacity,translate] duration-sheet starting:translate-x-8 starting:opacity-0",
        isBelowCaption ? "pt-7" : "pt-[env(safe-area-inset-top)]",
        WIDTHS[width],
      )}
    >
      <header className="flex flex-none items-start gap-2 border-b py-4 pr-3 pl-5 phone:pl-4">
        <div className="min-w-0 flex-1">
          <h2 className="wrap-break-word font-semibold text-xl">{title}</h2>
          {description && <div className="wrap-break-word mt-0.5 text-ink-secondary text-sm">{description}</div>}
        </div>
        {actions}
        <IconButton icon={<X />} label={closeLabel} disabled={isCloseDisabled} onClick={onClose} />
      </header>
      <div className="min-h-0 flex-1 overflow-y-auto p-5 phone:p-4">{children}</div>
      {footer && <footer className="flex flex-none flex-wrap items-center gap-2 border-t px-5 py-3">{footer}</footer>}
    </ModalLayer>
  );
}
