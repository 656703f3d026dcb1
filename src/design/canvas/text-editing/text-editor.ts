import { fontUsage } from "@shared/design/fonts/usage";
import { applySpanStyle, rangeLook, type SpanLook, spanLook, toggleSpanStyle } from "@shared/design/span-editing";
import { spansText } from "@shared/design/spans";
import type { DesignNode, DesignSpan, DesignStyle } from "@shared/design/types";
import { styleLayers } from "../../actions/edit-layers";
import { setTextRuns } from "../../actions/edit-text";
import { showHint } from "../../actions/editor";
import { discardTypedText, keepTypedText } from "../../actions/typed-text";
import { panIntoView } from "../../actions/viewport";
import { ensureFontLoaded } from "../../fonts/font-loader";
import { isSameLayer } from "../../model/editor-store";
import type { LayerRef } from "../../model/selection";
import type { DesignSession } from "../../model/session";
import { createStore, type Store } from "../../model/store";
import type { StylePatch } from "../../model/style-patch";
import { type CharRange, isUnderlined, toggleUnderline } from "../../model/text/run-edits";
import { setTextRange } from "../../model/text/text-range";
import { textStyleOfLayer } from "../../model/tokens/text-styles";
import { passEventsBesideDrawings } from "../vector/drawing-hit";
import { caretBox, domRangeOf, selectCharRange, selectionOffsets } from "./editable-dom";
import { createTextBuffer } from "./text-buffer";
import { listenForTextInput } from "./text-input";

export interface SelectedWords extends CharRange, SpanLook {
  readonly underline: boolean;
}

export interface TextEditorState {
  /** The selected text range. It is kept while the focus is in the toolbar or in the typography section. */
  readonly words: SelectedWords | null;
  readonly panel: "color" | "link" | null;
}

/** Edits a text layer in its own element. The document changes only when editing ends. */
export interface TextEditor {
  readonly element: HTMLElement;
  readonly state: Store<TextEditorState>;
  showLayer(layer: DesignNode): void;
  changeWords(change: (runs: readonly DesignSpan[], range: CharRange) => readonly DesignSpan[]): void;
  styleWords(style: StylePatch): void;
  toggle(kind: "bold" | "italic" | "underline"): void;
  /** Opens a panel of the toolbar. Does nothing if no text is selected. */
  openPanel(panel: TextEditorState["panel"]): void;
  /** Closes the toolbar's panel and selects the text again. */
  closePanel(): void;
  /** Saves the text and ends editing. */
  finish(): void;
  /** Saves the text and removes the editor's content from the element. */
  dispose(): void;
}

/**
 * The name of the highlight that marks the selected text while the browser's own selection is in a field; see
 * `canvas.css`.
 */
const HIGHLIGHT = "design-words";

/**
 * The caret of a text whose element was removed while it was edited, for example because an agent has moved the layer.
 * Editing continues in the new element with the same caret. A new editor would otherwise select the whole text, and the
 * next key press would replace it.
 */
const interrupted = new WeakMap<DesignSession, LayerRef & { readonly caret: CharRange | null }>();

/** Makes an element editable, focuses it and selects its text, or restores the caret. */
export function openTextEditor(
  session: DesignSession,
  target: LayerRef,
  layer: DesignNode,
  element: HTMLElement,
): TextEditor {
  const state = createStore<TextEditorState>({ words: null, panel: null });
  const buffer = createTextBuffer(element, layer, (text) => showHint(session, text));
  const listeners = new AbortController();
  const { signal } = listeners;
  /** The selection or caret when the text last lost the focus. */
  let lastCaret: CharRange | null = null;

  function baseStyle(): DesignStyle {
    const { fontFamily, fontWeight, fontStyle } = getComputedStyle(element);
    return { "font-family": fontFamily, "font-weight": fontWeight, "font-style": fontStyle };
  }

  function followSelection(): void {
    const hasFocus = document.activeElement === element;
    const range = hasFocus ? selectionOffsets(element) : state.get().words;
    CSS.highlights.delete(HIGHLIGHT);
    if (!range || range.start === range.end) {
      state.set({ words: null, panel: null });
      setTextRange(null);
      return;
    }
    const { start, end } = range;
    const runs = buffer.runs();
    if (!hasFocus) CSS.highlights.set(HIGHLIGHT, new Highlight(domRangeOf(element, range)));
    state.set({
      words: { start, end, ...spanLook(runs, start, end, baseStyle()), underline: isUnderlined(runs, range) },
    });
    const isPartial = start > 0 || end < spansText(runs).length;
    setTextRange({ node: target.node, isPartial, apply: styleWords, finish, look: rangeLook(runs, start, end) });
  }

  /**
   * Restores the selection or the caret when the text gets the focus again. This can also happen without the user, for
   * example when a popover closes.
   */
  function restoreSelection(): void {
    const range = state.get().words ?? lastCaret;
    if (range) selectCharRange(element, range);
  }

  function focusWords(): void {
    element.focus({ preventScroll: true });
  }

  const changeWords: TextEditor["changeWords"] = (change) => {
    if (signal.aborted) return;
    // Read the selection again, because a key press can arrive before the event that reports a new selection.
    followSelection();
    const { words } = state.get();
    if (!words) return;
    const spans = change(buffer.runs(), words);
    buffer.restyle(spans, words);
    // Load the fonts here, because the document does not contain the edited text yet.
    for (const use of fontUsage([{ ...layer, style: baseStyle(), spans }])) ensureFontLoaded(use);
    // Wait until the focus has moved. A field commits while it loses the focus, and only afterwards is it known whether
    // another element has received it.
    setTimeout(() => !signal.aborted && document.activeElement === document.body && focusWords());
  };

  function styleWords(style: StylePatch): void {
    const formerRuns = buffer.runs();
    changeWords((runs, { start, end }) => applySpanStyle(runs, start, end, { style }));
    const { words } = state.get();
    if (words?.start !== 0 || words.end < spansText(buffer.runs()).length) return;
    // Formatting that all words share is saved in the layer, so remove it there too. If words had a value of their own
    // for a property, removing that value restores the value of the layer, which must therefore stay. A value from a
    // text style is removed in any case.
    const isOfLayer = (property: string) =>
      !formerRuns.some((run) => run.style?.[property]) ||
      textStyleOfLayer({ [property]: layer.style[property] ?? "" }) !== undefined;
    const removed = Object.fromEntries(Object.entries(style).filter(([name, value]) => !value && isOfLayer(name)));
    // With this key, the removal joins the undo step in which the panel removes a text style's line height.
    styleLayers(session, { board: target.board, nodes: [target.node] }, removed, `text-style:${target.node}`);
  }

  function saveText(): void {
    if (signal.aborted) return;
    listeners.abort();
    CSS.highlights.delete(HIGHLIGHT);
    state.set({ words: null, panel: null });
    setTextRange(null);
    if (buffer.isEdited()) setTextRuns(session, target, buffer.runs());
    discardTypedText(session);
  }

  function finish(): void {
    saveText();
    if (isSameLayer(session.editor.get().editing, target)) session.editor.set({ editing: null });
  }

  function keepText(): void {
    if (buffer.isEdited()) keepTypedText(session, target, layer, buffer.runs());
    else discardTypedText(session);
  }

  /** Moves the view to the caret. The browser cannot do this, because the canvas has no scroll position. */
  function showCaret(): void {
    const caret = caretBox(element);
    if (caret) panIntoView(session, caret);
  }

  const restoreScroll = rememberScroll(element);
  element.contentEditable = "plaintext-only";
  focusWords();
  const previous = interrupted.get(session);
  interrupted.delete(session);
  const caret = previous && isSameLayer(previous, target) ? previous.caret : null;
  selectCharRange(element, caret ?? { start: 0, end: spansText(buffer.runs()).length });
  followSelection();
  listenForTextInput(element, buffer, signal);
  passEventsBesideDrawings(signal);
  document.addEventListener("selectionchange", followSelection, { signal });
  element.addEventListener("blur", () => (lastCaret = selectionOffsets(element)), { signal });
  element.addEventListener("focus", restoreSelection, { signal });
  element.addEventListener("input", followSelection, { signal });
  element.addEventListener("input", keepText, { signal });
  element.addEventListener("input", showCaret, { signal });

  return {
    element,
    state,
    showLayer: buffer.showLayer,
    changeWords,
    styleWords,
    toggle(kind) {
      if (kind === "underline") changeWords(toggleUnderline);
      else changeWords((runs, { start, end }) => toggleSpanStyle(runs, start, end, baseStyle(), kind));
    },
    openPanel(panel) {
      state.set({ panel });
      followSelection();
    },
    closePanel() {
      focusWords();
      state.set({ panel: null });
    },
    finish,
    dispose() {
      const isInterrupted = isSameLayer(session.editor.get().editing, target);
      if (isInterrupted) interrupted.set(session, { ...target, caret: selectionOffsets(element) });
      saveText();
      element.removeAttribute("contenteditable");
      element.replaceChildren();
      restoreScroll();
    },
  };
}

/**
 * Returns a function that restores the current scroll positions of a layer and its parent frames. During editing, the
 * browser scrolls them to keep the caret visible, even if they have `overflow: hidden`.
 */
function rememberScroll(layer: Element): () => void {
  const { scrollLeft, scrollTop } = layer;
  const frame = layer.parentElement?.closest("[data-node]");
  const restoreFrames = frame && rememberScroll(frame);
  return () => {
    layer.scrollTo(scrollLeft, scrollTop);
    restoreFrames?.();
  };
}
