import { type ComponentProps, useContext } from "react";
import { classNames } from "@/ui/class-names";
import { withAssetVariables } from "../../canvas/asset-variables";
import { MIXED } from "../../model/mixed-style";
import { DesignSessionContext } from "../../session-context";

/** The classes that all fields of the inspector share. */
export const FIELD_BOX =
  "flex h-control min-w-0 items-center gap-1.5 rounded-sm bg-raised px-2 text-sm outline-focus -outline-offset-1 transition-colors hover:bg-raised-hover has-[input:disabled]:opacity-45 has-[input:focus]:outline-2";

export function FieldLabel({ className, ...spanProps }: ComponentProps<"span">) {
  return (
    <span
      className={classNames("flex h-full min-w-3 flex-none select-none items-center text-ink-secondary", className)}
      {...spanProps}
    />
  );
}

export function FieldInput({ className, ...inputProps }: ComponentProps<"input">) {
  return (
    <input
      type="text"
      autoComplete="off"
      spellCheck={false}
      className={classNames("h-full w-full min-w-0 truncate bg-transparent tabular-nums outline-none", className)}
      {...inputProps}
    />
  );
}

/**
 * Shows a CSS background above a checkerboard. The checkerboard is light in every skin, so that a faint black is
 * visible.
 */
export function Swatch({ color, className = "size-4" }: { readonly color: string; readonly className?: string }) {
  const background = withAssetVariables(color, useContext(DesignSessionContext));
  return (
    <span
      className={classNames(
        "block flex-none forced-color-adjust-none overflow-hidden rounded-xs bg-[repeating-conic-gradient(#d4d4d4_0_25%,#fff_0_50%)] bg-size-[8px_8px]",
        className,
      )}
    >
      <span className="inset-ring inset-ring-ink/20 block size-full rounded-[inherit]" style={{ background }} />
    </span>
  );
}

interface FieldContent {
  readonly value: string | null | undefined;
  readonly placeholder?: string;
}

/**
 * Converts the props of a field whose value differs between the selected layers: the field is empty and has a
 * placeholder that says so, so that the user can type a new value at once.
 */
export function withMixedPlaceholder<Content extends FieldContent>(content: Content): Content {
  return content.value === MIXED ? { ...content, value: "", placeholder: MIXED } : content;
}
