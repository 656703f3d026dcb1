import type { ComponentProps, KeyboardEvent, ReactNode } from "react";
import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";
import { classNames } from "@/ui/class-names";

/**
 * The scrolling area of a preview. It fills its parent and can be scrolled by keyboard. Ctrl+A selects only its text.
 */
export function ScrollArea({ label, className, ...props }: { readonly label: string } & ComponentProps<"section">) {
  return (
    <section
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrollable region must be reachable by keyboard
      tabIndex={0}
      className={classNames("size-full min-h-0 overflow-auto -outline-offset-2", className)}
      onKeyDown={selectContent}
      {...props}
    />
  );
}

function selectContent(event: KeyboardEvent<HTMLElement>): void {
  if (!(event.ctrlKey || event.metaKey) || shortcutLetter(event) !== "a") return;
  event.preventDefault();
  document.getSelection()?.selectAllChildren(event.currentTarget);
}

interface PreviewNoticeProps {
  readonly icon?: ReactNode;
  readonly text: string;
}

/** The notice that is shown if the content is empty or cannot be displayed. */
export function PreviewNotice({ icon, text }: PreviewNoticeProps) {
  return (
    <div className="flex size-full flex-col items-center justify-center gap-3 p-6 text-center text-ink-secondary">
      {icon}
      <p role="status" className="wrap-anywhere">
        {text}
      </p>
    </div>
  );
}

/** A line below a preview that says which content it omits. */
export function PreviewFootnote({ children }: { readonly children: ReactNode }) {
  return <p className="flex-none border-t px-3 py-2 text-ink-secondary text-sm">{children}</p>;
}
