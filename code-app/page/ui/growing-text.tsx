import { type ComponentProps, useLayoutEffect, useRef } from "react";

/**
 * Preformatted text that grows at its end. It changes only the end of its text node, because React would replace the
 * whole text and thereby clear the user's selection.
 */
export function GrowingText({
  text,
  ...preProps
}: Omit<ComponentProps<"pre">, "children"> & { readonly text: string }) {
  const pre = useRef<HTMLPreElement>(null);
  useLayoutEffect(() => {
    const node = pre.current?.firstChild;
    if (!(node instanceof Text)) return pre.current?.append(text);
    const shown = node.data;
    let kept = 0;
    while (kept < shown.length && shown[kept] === text[kept]) kept++;
    node.replaceData(kept, shown.length - kept, text.slice(kept));
  }, [text]);
  return <pre ref={pre} {...preProps} />;
}
