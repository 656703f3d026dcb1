import { useEffect, useEffectEvent } from "react";
import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";
import { onPageKey } from "@/lib/overlays/page-keys";

/** Overrides Ctrl/Cmd+F: the browser's find only sees the messages that are rendered. */
export function useFindShortcut(open: () => void): void {
  const find = useEffectEvent(open);
  useEffect(() => onPageKey((event) => (isFindShortcut(event) ? () => find() : undefined)), []);
}

function isFindShortcut(event: KeyboardEvent): boolean {
  return event.ctrlKey !== event.metaKey && !event.shiftKey && !event.altKey && shortcutLetter(event) === "f";
}
