import type { ComponentProps } from "react";
import { isPressKey } from "./is-press-key";

/**
 * A button that is part of a sentence. It is not a <button>: office programs drop those from pasted text, with the words
 * in them.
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
