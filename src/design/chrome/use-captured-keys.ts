import { useEffect, useEffectEvent } from "react";
import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";
import { hasOpenLayer } from "@/lib/overlays/layers";
import { isTypingInField } from "./keyboard";

/** Handlers by the event's `key`, or by "Command+" and a letter for keys pressed with Ctrl or Meta. */
type KeyHandlers = Readonly<Record<string, (event: KeyboardEvent) => void>>;

/**
 * Handles keys before the editor's shortcuts do. Keys pressed in a text field or in an open menu or dialog are not
 * captured.
 */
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
