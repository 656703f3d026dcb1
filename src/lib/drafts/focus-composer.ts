import { moveCaretToEnd } from "@shared/input/move-caret-to-end";
import { ignoreSecondEnter } from "@/lib/keyboard/ignore-second-enter";
import { hasPhoneKeyboard } from "@/lib/keyboard/send-key";
import { focusReturnTargets } from "@/lib/overlays/layers";

export function focusComposer(): void {
  const field = composerField();
  if (!field) return;
  field.focus();
  ignoreSecondEnter(field);
}

/** Focuses the composer on the next frame and moves the caret to the end of its text. */
export function focusComposerEnd(): void {
  requestAnimationFrame(() => {
    const field = composerField();
    field?.focus();
    moveCaretToEnd(field);
    field?.scrollTo({ top: field.scrollHeight });
  });
}

/**
 * The composer's text field if it is empty, otherwise null: in a field with text, a stray Enter would send an
 * unfinished message.
 */
export function emptyComposerField(): HTMLTextAreaElement | null {
  const field = composerField();
  return field?.value === "" ? field : null;
}

/**
 * For a menu that stays open after a click in it. If the user was typing in the composer when they opened the menu, the
 * focus returns there, so that they can go on typing.
 */
export function returnFocusToComposer(): void {
  if (!hasPhoneKeyboard()) focusReturnTargets().find(isComposerField)?.focus({ preventScroll: true });
}

/** Whether the key types a character. Space and "?" do not count: space scrolls, and "?" opens the list of shortcuts. */
export function isCharacterKey({ key, ctrlKey, altKey, metaKey }: CharacterKey): boolean {
  return /^[^\s?]$/u.test(key) && !ctrlKey && !altKey && !metaKey;
}

type CharacterKey = Pick<KeyboardEvent, "key" | "ctrlKey" | "altKey" | "metaKey">;

export function isComposerField(target: EventTarget | null): target is HTMLTextAreaElement {
  return target !== null && target === composerField();
}

/**
 * A `ref` callback for a chat screen. When the user clicks a button or link while the composer has the focus, the focus
 * returns to the composer, so that the user can go on typing. This happens before the click handlers run, so that a
 * menu that they open restores the focus to the composer when it closes. Buttons pressed by keyboard keep the focus.
 *
 * A click on a message focuses the conversation, and closing the find bar focuses the message that was found, so that
 * keys scroll the conversation. The next character that the user types returns the focus to the composer. So does a
 * character typed in a message's editor while the edit is being sent, because the editor is then read-only.
 */
export function keepComposerFocus(screen: HTMLElement): () => void {
  const listeners = new AbortController();
  const first = { capture: true, signal: listeners.signal };
  let wasFocused = false;

  function recordFocus(press: MouseEvent): void {
    // This press may close a menu that was opened while the composer had the focus. Then return the focus as well.
    wasFocused = focusReturnTargets().some(isComposerField);
    // Otherwise, a double click on "Send" would move the focus to the button that replaces "Send".
    if (wasFocused && press.detail > 1 && !isComposerField(press.target)) press.preventDefault();
  }
  function returnFocus({ target, detail }: MouseEvent): void {
    const isPointer = detail > 0;
    const isControl = target instanceof Element && target.closest("a, button, summary, [role=button]") !== null;
    const hasSelectedText = getSelection()?.isCollapsed === false; // moving the focus would deselect it
    if (!wasFocused || !isPointer || !isControl || hasSelectedText || hasPhoneKeyboard()) return;
    composerField()?.focus({ preventScroll: true });
  }
  function typeInComposer(event: KeyboardEvent): void {
    const { target } = event;
    const isInConversation =
      target instanceof Element && target.matches('[role=log], [data-mid] > [tabindex="-1"], [data-sending-edit] *');
    if (isInConversation && isCharacterKey(event)) composerField()?.focus({ preventScroll: true });
  }
  screen.addEventListener("mousedown", recordFocus, first);
  screen.addEventListener("click", returnFocus, first);
  screen.addEventListener("keydown", typeInComposer, first);
  return () => listeners.abort();
}

function composerField(): HTMLTextAreaElement | null {
  return document.querySelector(".composer-dock textarea");
}
