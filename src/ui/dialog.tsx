import { X } from "lucide-react";
import { type ReactNode, useId } from "react";
import { translate } from "@/lib/language/translate";
import { IconButton } from "./button";
import { classNames } from "./class-names";
import { ModalLayer } from "./modal-layer";
import { Spinner } from "./spinner";

export interface DialogProps {
  readonly title: string;
  readonly description?: ReactNode;
  /** Called on Escape, the close button, the phone's back button and a backdrop press. */
  readonly onClose: () => void;
  /** Overrides the close button's label. */
  readonly closeLabel?: string;
  readonly isCloseDisabled?: boolean;
  /** Shows a spinner beside the title. */
  readonly isBusy?: boolean;
  readonly children?: ReactNode;
  /** The dialog's buttons, with the primary one last. */
  readonly footer?: ReactNode;
  readonly wide?: boolean;
}

/** A modal dialog, open while it is mounted. In a narrow window it is docked to the bottom. */
export function Dialog({
  title,
  description,
  onClose,
  closeLabel = translate("common.close"),
  isCloseDisabled,
  isBusy = false,
  children,
  footer,
  wide = false,
}: DialogProps) {
  const descriptionId = useId();
  return (
    <ModalLayer
      role="dialog"
      aria-modal="true"
      aria-label={title}
      aria-busy={isBusy || undefined}
      aria-describedby={description ? descriptionId : undefined}
      onClose={onClose}
      backdropClassName="items-center justify-center p-6 max-md:items-end max-md:p-0"
      className={classNames(
        "flex max-h-[min(86dvh,45rem)] w-full flex-col rounded-xl bg-card shadow-lg",
        "transition-[opacity,translate] duration-fold starting:translate-y-2 starting:opacity-0",
        "max-md:max-h-[min(92dvh,100dvh-env(safe-area-inset-top))] max-md:max-w-none max-md:rounded-b-none max-md:pb-[env(safe-area-inset-bottom)]",
        wide ? "max-w-140" : "max-w-115",
      )}
    >
      <header className="flex items-start gap-4 pt-5 pr-4 pb-3 pl-6">
        <div className="min-w-0 flex-1">
          <h2 className="wrap-break-word pt-[max(0px,(var(--spacing-control)-1lh)/2)] font-semibold text-xl">
            {title}
            {isBusy && <Spinner className="ml-2 inline-block align-[-0.125em]" />}
          </h2>
          {description && (
            <p id={descriptionId} className="mt-1 text-ink-secondary">
              {description}
            </p>
          )}
        </div>
        <IconButton icon={<X />} label={closeLabel} disabled={isCloseDisabled} onClick={onClose} />
      </header>
      <div
        className={classNames(
          "scroll-edges min-h-0 flex-1 overflow-y-auto px-6 pt-1",
          footer ? "pb-2" : "rounded-b-xl pb-6 max-md:rounded-b-none",
        )}
      >
        {children}
      </div>
      {footer && <footer className="flex flex-wrap justify-end gap-2 px-6 pt-4 pb-5">{footer}</footer>}
    </ModalLayer>
  );
}
