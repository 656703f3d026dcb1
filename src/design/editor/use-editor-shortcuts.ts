import { useEffect } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { hasOpenLayer } from "@/lib/overlays/layers";
import { isTypingInField } from "../chrome/keyboard";
import { useDesignSession } from "../session-context";
import { findShortcut } from "./shortcuts";

/** No shortcut acts while the user types, or while a menu, a dialog, the version history or Inspiration is open. */
export function useEditorShortcuts(): void {
  const session = useDesignSession();
  useEffect(() => {
    function handleKeyDown(event: KeyboardEvent) {
      if (event.defaultPrevented || isImeComposing(event)) return;
      const { editing, historyOpen, inspirationOpen } = session.editor.get();
      if (isTypingInField() || hasOpenLayer() || editing || historyOpen || inspirationOpen) return;
      const shortcut = findShortcut(session, event);
      if (!shortcut) return;
      event.preventDefault();
      shortcut.run(session, event);
    }
    // On the document, so that it runs before the listeners that the frame beneath has on the window.
    document.addEventListener("keydown", handleKeyDown);
    return () => document.removeEventListener("keydown", handleKeyDown);
  }, [session]);
}
