import { ChevronRight, CircleAlert, CircleCheck, Info, TriangleAlert, X } from "lucide-react";
import type { ReactNode, Ref } from "react";
import { translate } from "@/lib/language/translate";
import { IconButton } from "./button";
import { classNames } from "./class-names";
import type { Tone } from "./tone";

const TONES: Readonly<Record<Tone, { readonly tint: string; readonly icon: ReactNode }>> = {
  accent: { tint: "bg-accent-tint", icon: <Info className="mt-0.5 text-accent-text" /> },
  warning: { tint: "bg-warning-tint", icon: <TriangleAlert className="mt-0.5 text-warning" /> },
  danger: { tint: "bg-danger-tint", icon: <CircleAlert className="mt-0.5 text-danger" /> },
  success: { tint: "bg-success-tint", icon: <CircleCheck className="mt-0.5 text-success" /> },
};

export interface BannerProps {
  readonly tone?: Tone;
  /** The message: what happened, and what the user can do next. */
  readonly children: ReactNode;
  /** A button for the suggested next step. */
  readonly action?: ReactNode;
  /** The raw error text, shown collapsed. */
  readonly details?: string;
  readonly onClose?: () => void;
  /** Overrides the close button's label, for when closing does more than hide the banner. */
  readonly closeLabel?: string;
  /** Marks a past event, so that screen readers do not announce it on mount. */
  readonly isPast?: boolean;
  readonly ref?: Ref<HTMLDivElement>;
}

/** An inline error, warning or status message. */
export function Banner({ tone = "danger", children, action, details, onClose, closeLabel, isPast, ref }: BannerProps) {
  const { tint, icon } = TONES[tone];
  const urgency = tone === "danger" ? "alert" : "status";
  return (
    <div
      ref={ref}
      role={isPast ? "note" : urgency}
      className={classNames(
        "flex items-start gap-2.5 rounded-lg py-2.5 pr-2.5 pl-3 phone:flex-wrap",
        "[--color-raised:var(--color-card)]", // Raised buttons would not show on the tinted background.
        tint,
      )}
    >
      {icon}
      <div className="min-w-0 flex-1">
        <div className="wrap-break-word">{children}</div>
        {details && (
          <details className="group mt-1 text-sm">
            <summary className="flex w-fit list-none items-center gap-1">
              {translate("chatView.error.details")}
              <ChevronRight className="size-3 transition-transform group-open:rotate-90" />
            </summary>
            <pre className="mt-1 max-h-40 overflow-auto whitespace-pre-wrap font-mono text-ink-secondary">
              {details}
            </pre>
          </details>
        )}
      </div>
      {action && <div className="-my-1 flex-none phone:order-last phone:my-0 phone:w-full phone:pl-7.5">{action}</div>}
      {onClose && (
        <IconButton
          className="-m-1 phone:-m-2.5"
          icon={<X />}
          label={closeLabel ?? translate("common.close")}
          onClick={onClose}
        />
      )}
    </div>
  );
}
