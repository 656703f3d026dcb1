import type { ComponentProps, ReactNode } from "react";

/** The classes of a row in the model picker. Rows also carry `data-model-item`, for the arrow keys. */
export const MODEL_ROW =
  "flex min-h-8 w-full items-center gap-2 rounded-sm px-2 text-start -outline-offset-2 transition-colors hover:bg-raised focus-visible:bg-raised phone:min-h-11";

export function ListCaption({ children }: { readonly children: ReactNode }) {
  return <p className="px-2 pt-1.5 pb-1 font-medium text-ink-secondary text-xs">{children}</p>;
}

export function ListNote({ children }: { readonly children: ReactNode }) {
  return <p className="wrap-break-word p-2 text-ink-secondary text-sm">{children}</p>;
}

/** A row that changes which models are listed. */
export function ListAction(buttonProps: ComponentProps<"button">) {
  return <button type="button" data-model-item className={`${MODEL_ROW} text-accent-text`} {...buttonProps} />;
}
