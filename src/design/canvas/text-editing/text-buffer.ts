import { MAX_SPANS, MAX_TEXT } from "@shared/design/limits";
import { spansText, textRuns } from "@shared/design/spans";
import type { DesignNode, DesignSpan } from "@shared/design/types";
import { isDeepEqual } from "@shared/values/deep-equal";
import { type CharRange, replaceRange, TEXT_LENGTH_HINT, truncateText } from "../../model/text/run-edits";
import { readEditableRuns, selectCharRange, selectionOffsets, writeEditableRuns } from "./editable-dom";

/**
 * The text of an editable element, with its own undo history. The browser's history is lost when the element's content
 * is rewritten. Every change fires an `input` event, like a change by the browser.
 */
export interface TextBuffer {
  runs(): DesignSpan[];
  isEdited(): boolean;
  /** Applies the layer's line structure, and also its text unless the user has edited it. */
  showLayer(layer: DesignNode): void;
  restyle(runs: readonly DesignSpan[], range: CharRange): void;
  replace(range: CharRange, text: string): void;
  /** Records an undo step. Call this before the browser changes the text. */
  recordInput(kind: InputKind): void;
  undo(): void;
  redo(): void;
}

/** Deletions are undo steps of their own, so that undoing one does not also remove what was typed before. */
type InputKind = "typing" | "deleting";

interface Version {
  readonly runs: readonly DesignSpan[];
  readonly range: CharRange | null;
}

/** The maximum pause, in milliseconds, between changes of the same kind that form one undo step. */
const UNDO_PAUSE_MS = 800;

export function createTextBuffer(element: HTMLElement, first: DesignNode, onLimit: (text: string) => void): TextBuffer {
  const past: Version[] = [];
  const future: Version[] = [];
  const readRuns = () => readEditableRuns(element);
  let layer = first;
  let lastChange = { kind: "", at: 0 };
  writeEditableRuns(element, layer, textRuns(layer));
  let original = readRuns();
  const isEdited = () => !isDeepEqual(readRuns(), original);

  function applyVersion(version: Version): void {
    writeEditableRuns(element, layer, version.runs);
    // Select only if the text has the focus. Selecting would otherwise take the focus from a field in the panel.
    if (version.range && document.activeElement === element) selectCharRange(element, version.range);
    element.dispatchEvent(new Event("input", { bubbles: true }));
  }

  function recordUndoStep(kind: string, range?: CharRange): void {
    const at = performance.now();
    const continuesStep = kind === lastChange.kind && at - lastChange.at < UNDO_PAUSE_MS;
    if (!continuesStep) past.push({ runs: readRuns(), range: range ?? selectionOffsets(element) });
    future.length = 0;
    lastChange = { kind, at };
  }

  function stepHistory(from: Version[], to: Version[]): void {
    const version = from.pop();
    if (!version) return;
    to.push({ runs: readRuns(), range: selectionOffsets(element) });
    lastChange = { kind: "", at: 0 };
    applyVersion(version);
  }

  return {
    runs: readRuns,
    isEdited,
    showLayer(next) {
      if (next === layer) return;
      const keepsWords = isEdited();
      layer = next;
      applyVersion({ runs: keepsWords ? readRuns() : textRuns(layer), range: selectionOffsets(element) });
      if (!keepsWords) original = readRuns();
    },
    restyle(styled, range) {
      if (styled.length > MAX_SPANS) return onLimit(`A text can have up to ${MAX_SPANS} styled parts`);
      recordUndoStep(`style ${range.start} ${range.end}`, range);
      applyVersion({ runs: styled, range });
    },
    replace(range, text) {
      const current = readRuns();
      const fitted = truncateText(text, MAX_TEXT - spansText(current).length + range.end - range.start);
      if (fitted !== text) onLimit(TEXT_LENGTH_HINT);
      recordUndoStep(text.length > 1 ? "paste" : text ? "typing" : "deleting");
      const caret = range.start + fitted.length;
      applyVersion({ runs: replaceRange(current, range, fitted), range: { start: caret, end: caret } });
    },
    recordInput: recordUndoStep,
    undo: () => stepHistory(past, future),
    redo: () => stepHistory(future, past),
  };
}
