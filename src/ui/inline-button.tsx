import type { ComponentProps } from "react";
import { isPressKey } from "./is-press-key";

/**
 * A button inside a sentence. It is not a `<button>` element, because office programs drop these from pasted text,
 * together with their words.
 */
export function InlineButton(props: ComponentProps<"span">) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: see above
    <span
      role="button"
      tabIndex={0}
      onKeyDown={(event) => {
        if (!isPressKey(event)) return;
        event.preventDefault();
        event.currentTarget.click();
      }}
      {...props}
    />
  );
}
