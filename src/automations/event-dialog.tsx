import { X } from "lucide-react";
import type { CSSProperties, ReactNode, Ref } from "react";
import { translate } from "@/lib/language/translate";
import { ErrorLine, IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ModalLayer } from "@/ui/modal-layer";

export interface EventDialogProps {
  /** The accessible name. */
  readonly label: string;
  readonly title: ReactNode;
  readonly subtitle?: ReactNode;
  readonly onClose: () => void;
  /** Set while saving: the dialog stays open, because it shows an error beside the user's input. */
  readonly isCloseDisabled?: boolean;
  readonly footer?: ReactNode;
  /** The error of the last action. It stays in view, because the content may be longer than the window. */
  readonly error?: string;
  /** Classes that set the maximum width. */
  readonly className?: string;
  /** The position, for a dialog that is not centred. */
  readonly style?: CSSProperties;
  readonly ref?: Ref<HTMLDivElement>;
  readonly children: ReactNode;
}

/** The modal dialog for calendar events. Its header and footer stay visible while the content scrolls. */
export function EventDialog({
  label,
  title,
  subtitle,
  onClose,
  isCloseDisabled = false,
  footer,
  error,
  className,
  style,
  ref,
  children,
}: EventDialogProps) {
  return (
    <ModalLayer
      role="dialog"
      aria-modal="true"
      aria-label={label}
      onClose={() => isCloseDisabled || onClose()}
      backdropClassName="items-center justify-center p-3 max-md:items-end max-md:p-0"
      className={classNames("w-full max-md:max-w-none!", className)}
      style={style}
    >
      <div
        ref={ref}
        className={classNames(
          "flex max-h-[calc(100dvh-1.5rem)] flex-col overflow-y-auto rounded-xl bg-card shadow-lg",
          "transition-[opacity,translate] duration-fold starting:translate-y-2 starting:opacity-0",
          "max-md:max-h-[min(94dvh,100dvh-env(safe-area-inset-top))] max-md:rounded-b-none max-md:pb-[env(safe-area-inset-bottom)]",
        )}
      >
        <header className="flex items-start gap-4 border-b py-3 pr-3 pl-5">
          <div className="min-w-0 flex-1 self-center">
            <h2 className="wrap-break-word font-semibold text-xl">{title}</h2>
            {subtitle}
          </div>
          <IconButton icon={<X />} label={translate("common.close")} disabled={isCloseDisabled} onClick={onClose} />
        </header>
        <div className="min-h-0 flex-1 overflow-y-auto px-5 py-4">{children}</div>
        {error && (
          <div className="px-5 pb-3">
            <ErrorLine text={error} />
          </div>
        )}
        {footer && <footer className="flex flex-wrap items-center gap-2 border-t px-5 py-3">{footer}</footer>}
      </div>
    </ModalLayer>
  );
}
