import type { ReactNode, Ref } from "react";
import { Button } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { ProfileText } from "./use-profile-text";

/** A line of muted text: a hint, or the text of an empty list. */
export function Hint({ className, children }: { readonly className?: string; readonly children: ReactNode }) {
  return <p className={classNames("wrap-break-word text-ink-secondary text-sm", className)}>{children}</p>;
}

/** Rows with a hairline between them. The children are `<li>`s. */
export function RowList({ children }: { readonly children: ReactNode }) {
  return <ul className="divide-y *:py-3 *:first:pt-0 *:last:pb-0">{children}</ul>;
}

interface ScrollBoxProps {
  readonly ref?: Ref<HTMLElement>;
  readonly label: string;
  /** Classes that set the maximum height. */
  readonly className: string;
  readonly children: ReactNode;
}

export function ScrollBox({ ref, label, className, children }: ScrollBoxProps) {
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: a box that scrolls must be reachable by keyboard
    <section ref={ref} aria-label={label} tabIndex={0} className={classNames("overflow-y-auto", className)}>
      {children}
    </section>
  );
}

/** The text of a file in a scrollable box. */
export function SourceText({ label, className, children }: ScrollBoxProps) {
  return (
    <ScrollBox label={label} className={classNames("rounded-md bg-inset p-3", className)}>
      <pre className="wrap-anywhere whitespace-pre-wrap font-mono text-sm">{children}</pre>
    </ScrollBox>
  );
}

/** Shows that a field's text could not be saved, and offers a retry. */
export function RefusedNote({ field }: { readonly field: ProfileText }) {
  if (!field.isUnsaved || field.theirs !== undefined) return null;
  return (
    <div className="flex items-center justify-between gap-2">
      <p role="status" className="text-danger text-sm">
        Not saved. Your text is kept here.
      </p>
      <Button onClick={() => field.change(field.text)}>Save again</Button>
    </div>
  );
}
