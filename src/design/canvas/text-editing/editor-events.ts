import { isImeComposing } from "@/lib/keyboard/composition";
import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";
import { isWindowBlur } from "@/lib/overlays/focus";
import { hasOpenLayer } from "@/lib/overlays/layers";
import { findCanvasElement } from "../measure";
import type { TextEditor } from "./text-editor";

const TOOLBAR = "[data-text-toolbar]";
/**
 * Matches elements outside the text that can be used without ending the edit, if text is selected. Dialogs are included
 * because the forms and colour pickers that format the selected text are dialogs.
 */
const TEXT_RANGE_ZONE = "[data-text-range-zone], [role='menu'], [role='listbox'], [role='dialog']";
const TOGGLE_KEYS: Readonly<Record<string, "bold" | "italic" | "underline">> = {
  b: "bold",
  i: "italic",
  u: "underline",
};

/**
 * Listens for the editor's shortcuts and for everything that ends editing. Returns the function that removes the
 * listeners.
 */
export function listenForEditorEvents(editor: TextEditor): () => void {
  const { element, state } = editor;
  const listeners = new AbortController();
  const options = { signal: listeners.signal };
  const capturing = { ...options, capture: true };
  let hasSeenPress = false;

  function keepsEditing(target: EventTarget | null): boolean {
    if (!(target instanceof Element)) return false;
    if (element.contains(target) || target.closest(TOOLBAR)) return true;
    return state.get().words !== null && isInTextRangeZone(target);
  }

  function finishByKey(): void {
    editor.finish();
    findCanvasElement()?.focus({ preventScroll: true });
  }

  function onKeyDown(event: KeyboardEvent): void {
    event.stopPropagation();
    if (isImeComposing(event)) return;
    if (event.key === "Enter" && !event.shiftKey) {
      event.preventDefault();
      finishByKey();
    }
    if (!(event.ctrlKey || event.metaKey) || event.shiftKey || event.altKey) return;
    const key = shortcutLetter(event);
    const kind = TOGGLE_KEYS[key];
    if (kind || key === "k") event.preventDefault();
    if (kind) editor.toggle(kind);
    if (key === "k") editor.openPanel("link");
  }

  function onEscape(event: KeyboardEvent): void {
    if (event.key !== "Escape" || isImeComposing(event) || hasOpenLayer()) return;
    const field = event.target instanceof Element ? event.target.closest("input, textarea, select") : null;
    if (field && !field.closest(TOOLBAR)) return;
    event.stopPropagation();
    if (state.get().panel) editor.closePanel();
    else finishByKey();
  }

  function onFocusOut(event: FocusEvent): void {
    if (isWindowBlur(event)) return; // keep editing while the user is in another window
    const { target, relatedTarget } = event;
    const leavesEditor = target === element || (target instanceof Element && target.closest(TOOLBAR));
    if (!leavesEditor || keepsEditing(relatedTarget)) return;
    if (relatedTarget) editor.finish();
    // If an agent changes the order of the layers, React moves the text's element, which loses the focus, and focuses
    // it again at once. Editing must go on then, or the next letters would trigger shortcuts.
    else queueMicrotask(() => document.activeElement !== element && editor.finish());
  }

  function onPointerDown({ target }: PointerEvent): void {
    hasSeenPress = true;
    if (document.activeElement !== element && !keepsEditing(target)) editor.finish();
  }

  /** Keeps the focus in the text while a choice in the panel is clicked, so that the next keys belong to the text. */
  function onMouseDown(event: MouseEvent): void {
    const { target } = event;
    if (target instanceof Element && target.closest("[role='radio']") && keepsEditing(target)) event.preventDefault();
  }

  element.addEventListener("keydown", onKeyDown, options);
  // The press that starts editing must not replace the selection with a caret.
  element.addEventListener("mousedown", (event) => hasSeenPress || event.preventDefault(), options);
  document.addEventListener("keydown", onEscape, capturing);
  document.addEventListener("focusout", onFocusOut, capturing);
  document.addEventListener("pointerdown", onPointerDown, capturing);
  document.addEventListener("mousedown", onMouseDown, capturing);
  // Listen in the capture phase, so that the text is committed before the session sends its unsaved changes.
  window.addEventListener("beforeunload", editor.finish, capturing);
  return () => listeners.abort();
}

/**
 * Whether an element changes the selected text range. The text box of the typography section does not count, because it
 * edits the whole text.
 */
function isInTextRangeZone(element: Element): boolean {
  return element.closest(TEXT_RANGE_ZONE) !== null && !element.matches("textarea");
}
