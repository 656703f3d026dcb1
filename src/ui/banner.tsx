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
  /** What happened, in words, and what to do next. */
  readonly children: ReactNode;
  /** The way on: a button. */
  readonly action?: ReactNode;
  /** The raw text of an error, folded away. */
  readonly details?: string;
  readonly onClose?: () => void;
  /** Says what closing does, where that is more. */
  readonly closeLabel?: string;
  /** It tells of something earlier, and interrupts no screen reader when it is drawn. */
  readonly isPast?: boolean;
  readonly ref?: Ref<HTMLDivElement>;
}

/** Something about the place it stands in: an error, a warning, news. */
export function Banner({ tone = "danger", children, action, details, onClose, closeLabel, isPast, ref }: BannerProps) {
  const { tint, icon } = TONES[tone];
  const urgency = tone === "danger" ? "alert" : "status";
  return (
    <div
      ref={ref}
      role={isPast ? "note" : urgency}
      className={classNames("flex items-start gap-2.5 rounded-lg py-2.5 pr-2.5 pl-3 phone:flex-wrap", tint)}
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
      {/* On a tint, what is usually raised is a card. */}
      {action && (
        <div className="-my-1 flex-none [--color-raised:var(--color-card)] phone:order-last phone:my-0 phone:w-full phone:pl-7.5">
          {action}
        </div>
      )}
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
