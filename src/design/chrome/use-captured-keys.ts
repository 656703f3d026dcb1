import { useEffect, useEffectEvent } from "react";
import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";
import { hasOpenLayer } from "@/lib/overlays/layers";
import { isTypingInField } from "./keyboard";

/** By `key`, or by "Command+" and a letter for keys with Ctrl or Meta. */
type KeyHandlers = Readonly<Record<string, (event: KeyboardEvent) => void>>;

/** Takes these keys ahead of the editor's shortcuts, except from a text field or an open menu or dialog. */
export function useCapturedKeys(handlers: KeyHandlers): void {
  const handleKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const handle = handlers[event.ctrlKey || event.metaKey ? `Command+${shortcutLetter(event)}` : event.key];
    if (!handle || isTypingInField() || hasOpenLayer()) return;
    event.preventDefault();
    event.stopPropagation();
    handle(event);
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => handleKeyDown(event);
    window.addEventListener("keydown", listener, true);
    return () => window.removeEventListener("keydown", listener, true);
  }, []);
}
