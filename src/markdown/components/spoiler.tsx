import { type KeyboardEvent, type ReactNode, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { isFocusLost } from "@/lib/overlays/focus";

/** Renders ~~strikethrough~~ as a spoiler, hidden until it is clicked. */
export function Spoiler({ children }: { readonly children: ReactNode }) {
  const [isRevealed, setRevealed] = useState(false);
  const control = useRef<HTMLButtonElement>(null);
  // The clicked control unmounts, so focus the one that replaces it.
  const toggle = () => {
    flushSync(() => setRevealed(!isRevealed));
    if (isFocusLost()) control.current?.focus();
  };
  const revealOnKey = (event: KeyboardEvent) => {
    if (event.key !== "Enter" && event.key !== " ") return;
    event.preventDefault();
    toggle();
  };
  if (!isRevealed) {
    return (
      // biome-ignore lint/a11y/useSemanticElements: a <button> cannot wrap across lines
      <span
        ref={control}
        role="button"
        tabIndex={0}
        aria-label="Reveal spoiler"
        title="Reveal spoiler"
        onClick={toggle}
        onKeyDown={revealOnKey}
        className="cursor-pointer rounded-xs bg-raised-hover box-decoration-clone transition-colors hover:bg-control/60"
      >
        <span className="invisible">{children}</span>
      </span>
    );
  }
  return (
    <span className="underline decoration-ink-tertiary decoration-dotted underline-offset-3">
      {children}{" "}
      <button
        ref={control}
        type="button"
        aria-label="Hide spoiler"
        title="Hide spoiler"
        onClick={toggle}
        className="rounded-xs px-1 text-ink-secondary text-sm transition-colors hover:bg-raised hover:text-ink"
      >
        Hide
      </button>
    </span>
  );
}
