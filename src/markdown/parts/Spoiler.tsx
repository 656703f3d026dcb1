import { type KeyboardEvent, type ReactNode, useState } from "react";

/** Struck-out words stay hidden until they are asked for. */
export function Spoiler({ children }: { readonly children: ReactNode }) {
  const [isRevealed, setRevealed] = useState(false);
  const revealOnKey = (event: KeyboardEvent) => {
    if (event.key !== "Enter" && event.key !== " ") return;
    event.preventDefault();
    setRevealed(true);
  };
  if (!isRevealed) {
    return (
      // biome-ignore lint/a11y/useSemanticElements: a <button> does not break across lines
      <span
        role="button"
        tabIndex={0}
        aria-label="Reveal spoiler"
        title="Reveal spoiler"
        onClick={() => setRevealed(true)}
        onKeyDown={revealOnKey}
        className="cursor-pointer rounded-xs bg-raised-hover box-decoration-clone transition-colors hover:bg-control/60"
      >
        <span
          inert
          className="select-none text-transparent **:border-transparent! **:text-transparent! **:no-underline!"
        >
          {children}
        </span>
      </span>
    );
  }
  return (
    <span className="underline decoration-ink-tertiary decoration-dotted underline-offset-3">
      {children}{" "}
      <button
        type="button"
        aria-label="Hide spoiler"
        title="Hide spoiler"
        onClick={() => setRevealed(false)}
        className="rounded-xs px-1 text-ink-secondary text-sm transition-colors hover:bg-raised hover:text-ink"
      >
        Hide
      </button>
    </span>
  );
}
