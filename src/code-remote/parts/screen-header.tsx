import { ArrowLeft, ChevronDown, CodeXml, X } from "lucide-react";
import { type ReactNode, useEffect, useRef } from "react";
import { IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";

export interface IdeScreenHeaderProps {
  readonly title: string;
  readonly subtitle?: ReactNode;
  readonly onBack?: () => void;
  readonly onClose: () => void;
  /** Makes the title a button that leads back to the bots. */
  readonly onTitle?: () => void;
  /** Controls before the close button. */
  readonly children?: ReactNode;
}

/**
 * The header of the remote's screens. Its first button takes focus, because the control that opened the screen has
 * unmounted.
 */
export function IdeScreenHeader({ title, subtitle, onBack, onClose, onTitle, children }: IdeScreenHeaderProps) {
  const header = useRef<HTMLElement>(null);
  useEffect(() => header.current?.querySelector("button")?.focus({ preventScroll: true }), []);
  return (
    <header
      ref={header}
      className="flex flex-none items-center gap-1 border-b px-2 pt-[max(env(safe-area-inset-top),0.375rem)] pb-1.5"
    >
      {onBack ? (
        <IconButton icon={<ArrowLeft />} label="Back" className="rounded-full!" onClick={onBack} />
      ) : (
        <span aria-hidden="true" className="grid size-control flex-none place-items-center text-ink-tertiary">
          <CodeXml />
        </span>
      )}
      <div className="min-w-0 flex-1">
        <h1 className={classNames("font-semibold text-xl/6", !onTitle && "truncate")}>
          {onTitle ? (
            <button
              type="button"
              aria-label={`${title}. Switch back to Orvane`}
              className="flex max-w-full items-center gap-1 rounded-xs outline-offset-0"
              onClick={onTitle}
            >
              <span className="truncate">{title}</span>
              <ChevronDown className="size-3.5 text-ink-tertiary" />
            </button>
          ) : (
            title
          )}
        </h1>
        {subtitle && <p className="truncate text-ink-secondary text-sm">{subtitle}</p>}
      </div>
      {children}
      <IconButton icon={<X />} label="Close" className="rounded-full!" onClick={onClose} />
    </header>
  );
}
