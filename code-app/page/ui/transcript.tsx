import type { ReactNode, Ref } from "react";
import { COLUMN } from "./layout";

/** A scrolling column of messages. Its reversed flex direction keeps it at the end while text is streamed. */
export function Transcript({ ref, children }: { readonly ref?: Ref<HTMLDivElement>; readonly children: ReactNode }) {
  return (
    <div
      ref={ref}
      role="log"
      aria-label="Messages"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrolling region must be reachable by keyboard
      tabIndex={0}
      className="flex min-h-0 flex-1 flex-col-reverse overflow-y-auto -outline-offset-2 [scrollbar-gutter:stable_both-edges]"
    >
      <div className={`${COLUMN} mb-auto flex flex-none flex-col gap-3 py-4`}>{children}</div>
    </div>
  );
}
