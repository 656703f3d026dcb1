import { useEffect } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { hasOpenLayer, isInMenu, isPageCovered } from "@/lib/overlays/layers";
import { findCanvasElement } from "../canvas/measure";
import { isPickerFieldFocused, isSliderFocused, isTypingInField } from "../chrome/keyboard";
import { subscribeToSession } from "../model/session";
import { useDesignSession } from "../session-context";
import { findShortcut } from "./shortcuts";

/**
 * Handles the editor's shortcuts. They are off while the user types, and while a menu, a dialog, the version history or
 * Inspiration is open. While a control outside the canvas has the keyboard focus, only shortcuts for the whole design
 * work, and Ctrl+A, with which the browser would select the page's text. Clicking a control does not give it the
 * keyboard focus, except for sliders.
 *
 * If another program deletes the text in which the user is typing, the next letters must not change other layers. Then
 * too, only shortcuts for the whole design work, until the user clicks or presses Escape.
 */
export function useEditorShortcuts(): void {
  const session = useDesignSession();
  useEffect(() => {
    let isFocusedByKeyboard = false;
    /** The element that the user last pressed. If it opened a menu, dialog or panel, Escape returns the focus to it. */
    let pressed: Node | null = null;
    let isTypingCutOff = false;
    let { editing } = session.editor.get();
    let { reads } = session.document.get();
    const stopFollowing = subscribeToSession(session, () => {
      const [editor, document] = [session.editor.get(), session.document.get()];
      // The session ends the editing of a deleted layer while the document reports that it has read the files again.
      if (editing && !editor.editing && document.reads !== reads) isTypingCutOff = true;
      editing = editor.editing;
      reads = document.reads;
    });
    const isPanelOpen = () => {
      const { historyOpen, inspirationOpen } = session.editor.get();
      return historyOpen || inspirationOpen;
    };
    const recordPress = ({ target }: PointerEvent) => {
      isTypingCutOff = false;
      if (isPageCovered() || isInMenu(target) || isPanelOpen()) return;
      pressed = target instanceof Node ? target : null;
    };
    const recordFocus = ({ target }: FocusEvent) => {
      isFocusedByKeyboard = target instanceof Element && target.matches(":focus-visible") && !target.contains(pressed);
      // Check this later, because a field with `autoFocus` gets the focus just before its menu or dialog counts as
      // open.
      queueMicrotask(() => {
        if (isFocusedByKeyboard && !hasOpenLayer() && !isPanelOpen()) pressed = null;
      });
    };
    function handleKeyDown(event: KeyboardEvent) {
      if (event.defaultPrevented || isImeComposing(event)) return;
      if (isTypingInField() && !isPickerFieldFocused()) return;
      if (hasOpenLayer() || isPanelOpen() || session.editor.get().editing) return;
      const shortcut = findShortcut(session, event);
      const isControlInUse = isSliderFocused() || (isFocusedByKeyboard && isControlFocused());
      if (!shortcut || (isControlInUse && !shortcut.forDesign)) return;
      if (isTypingCutOff && !shortcut.forDesign) {
        event.preventDefault();
        isTypingCutOff = event.key !== "Escape";
        return;
      }
      const runs = !event.repeat || shortcut.repeats;
      if (runs && shortcut.keepsDefault) event.stopPropagation();
      else event.preventDefault();
      if (runs) shortcut.run(session, event);
    }
    /**
     * After a click on one of several choices, the arrow keys move the selected layer instead of changing the choice.
     */
    function handleKeyOnClickedChoice(event: KeyboardEvent) {
      if (isFocusedByKeyboard || !document.activeElement?.matches("[role=radio], [role=tab]")) return;
      handleKeyDown(event);
      if (event.defaultPrevented) event.stopPropagation();
    }
    // Listen on the document, so that this runs before the app's own listeners on the window.
    document.addEventListener("keydown", handleKeyOnClickedChoice, true);
    document.addEventListener("keydown", handleKeyDown);
    document.addEventListener("pointerdown", recordPress, true);
    document.addEventListener("focusin", recordFocus);
    return () => {
      stopFollowing();
      document.removeEventListener("keydown", handleKeyOnClickedChoice, true);
      document.removeEventListener("keydown", handleKeyDown);
      document.removeEventListener("pointerdown", recordPress, true);
      document.removeEventListener("focusin", recordFocus);
    };
  }, [session]);
}

/**
 * Whether a control outside the canvas has the keyboard focus. The layer tree does not count, because it shares its
 * selection with the canvas.
 */
function isControlFocused(): boolean {
  const focused = document.activeElement;
  return focused !== document.body && !findCanvasElement()?.contains(focused) && !focused?.closest("[role=tree]");
}
