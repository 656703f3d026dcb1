import type { ComponentProps, ReactNode } from "react";

export function ChoiceGroup({ label, children }: { readonly label: string; readonly children: ReactNode }) {
  return (
    <fieldset aria-label={label} className="flex min-w-0 flex-wrap gap-1">
      {children}
    </fieldset>
  );
}

/** One of a few exclusive choices. */
export function ChoiceChip({ pressed, ...buttonProps }: ComponentProps<"button"> & { readonly pressed: boolean }) {
  return (
    <button
      type="button"
      aria-pressed={pressed}
      className="h-chip rounded-full border px-2.5 text-ink-secondary text-sm transition-colors enabled:hover:bg-raised enabled:hover:text-ink disabled:opacity-45 aria-pressed:border-transparent aria-pressed:bg-raised-hover aria-pressed:font-medium aria-pressed:text-ink"
      {...buttonProps}
    />
  );
}
