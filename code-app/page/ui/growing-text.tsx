import { type ComponentProps, useLayoutEffect, useRef } from "react";

/**
 * Preformatted text that grows at its end. It updates its text node itself, because React would replace the whole text
 * and thereby clear the user's selection.
 */
export function GrowingText({
  text,
  ...preProps
}: Omit<ComponentProps<"pre">, "children"> & { readonly text: string }) {
  const pre = useRef<HTMLPreElement>(null);
  useLayoutEffect(() => {
    const node = pre.current?.firstChild;
    if (node instanceof Text) updateText(node, text);
    else pre.current?.append(text);
  }, [text]);
  return <pre ref={pre} {...preProps} />;
}

/** Changes a text node only from the first character that differs, so that a selection before it stays. */
export function updateText(node: Text, text: string): void {
  const shown = node.data;
  let kept = 0;
  while (kept < shown.length && shown[kept] === text[kept]) kept++;
  node.replaceData(kept, shown.length - kept, text.slice(kept));
}
