import { type ReactNode, useId } from "react";

export interface SettingsCardProps {
  readonly title?: ReactNode;
  readonly subtitle?: ReactNode;
  /** A control at the right of the title. */
  readonly action?: ReactNode;
  readonly children?: ReactNode;
}

export function SettingsCard({ title, subtitle, action, children }: SettingsCardProps) {
  return (
    <section className="rounded-lg border px-4 py-3.5">
      <div className="flex items-start gap-4">
        <div className="wrap-break-word min-w-0 flex-1">
          {title && <h3 className="font-medium">{title}</h3>}
          {subtitle && <p className="mt-0.5 text-ink-secondary text-sm">{subtitle}</p>}
        </div>
        {action && <div className="flex h-5 flex-none items-center *:max-w-none">{action}</div>}
      </div>
      {children && <div className={title || subtitle ? "mt-3" : undefined}>{children}</div>}
    </section>
  );
}

export interface SettingRowProps {
  readonly title: ReactNode;
  readonly subtitle?: ReactNode;
  /** The control that changes the setting. */
  readonly children?: ReactNode;
  /** Feedback on the last change, shown below the row. */
  readonly message?: ReactNode;
}

/**
 * One setting, with its label on the left and its control on the right. In a narrow window, the control moves below the
 * label unless it is a switch.
 */
export function SettingRow({ title, subtitle, children, message }: SettingRowProps) {
  const titleId = useId();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset cannot be laid out as a row
    <div
      role="group"
      aria-labelledby={titleId}
      className="setting-row border-t py-3 first:border-t-0 first:pt-0 last:pb-0"
    >
      <div className="flex flex-col gap-x-6 gap-y-2 has-[>:last-child>[role=switch]:only-child]:flex-row has-[>:last-child>[role=switch]:only-child]:items-center sm:flex-row sm:items-center">
        <div className="min-w-0 flex-1">
          <div id={titleId} className="font-medium">
            {title}
          </div>
          {subtitle && <p className="mt-0.5 max-w-100 text-ink-secondary text-sm">{subtitle}</p>}
        </div>
        <div className="flex min-w-0 items-center gap-2 sm:max-w-72 sm:justify-end">{children}</div>
      </div>
      {message && <div className="mt-2 text-ink-secondary text-sm">{message}</div>}
    </div>
  );
}
