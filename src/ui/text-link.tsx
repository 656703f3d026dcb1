import type { ComponentProps } from "react";

/** A button that looks like a link, for use inside a sentence. */
export function TextLink(buttonProps: Omit<ComponentProps<"button">, "className">) {
  return (
    <button
      type="button"
      className="inline rounded-xs text-accent-text underline underline-offset-2"
      {...buttonProps}
    />
  );
}
