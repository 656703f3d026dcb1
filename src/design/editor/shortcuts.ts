import { shortcutLetter } from "@/lib/keyboard/shortcut-letter";
import {
  duplicateSelection,
  growSelection,
  nudgeSelection,
  reorderSelection,
  wrapSelection,
} from "../actions/arrange-layers";
import { tidyPage } from "../actions/boards";
import { toggleLayoutGrids } from "../actions/canvas-aids";
import { copySelection, cutSelection, pasteOnKeyPress } from "../actions/clipboard";
import { deleteSelection, toggleSelectionFlag } from "../actions/edit-layers";
import { setTool, toggleInspiration } from "../actions/editor";
import { startPresenting } from "../actions/prototype";
import {
  editOrSelectChild,
  selectAll,
  selectMatching,
  selectOneLevelUp,
  selectParents,
  selectSibling,
} from "../actions/selection";
import { fitPage, zoomIn, zoomOut, zoomToActualSize, zoomToSelection } from "../actions/viewport";
import { findCanvasElement } from "../canvas/measure";
import { rulersShown } from "../model/canvas-aids";
import type { DesignTool } from "../model/editor-store";
import { type DesignSession, selectedLayers, selectedTree } from "../model/session";

export interface Shortcut {
  /**
   * The event's `key` in lower case. For shortcuts with Alt, which changes the character on a Mac, and for digits,
   * which other keyboard layouts type with or without Shift, its `code` instead.
   */
  readonly keys: readonly string[];
  /** Whether Ctrl or Meta must be held. If not set, neither may be held. */
  readonly command?: boolean;
  /** Whether Shift must be held; if undefined, it does not matter. The same applies to `alt`. */
  readonly shift?: boolean;
  readonly alt?: boolean;
  /** Whether the shortcut also works while a control outside the canvas has the keyboard focus. */
  readonly forDesign?: boolean;
  /** Whether the shortcut repeats while the key is held. */
  readonly repeats?: boolean;
  /** Whether to keep the browser's default action for the key press. */
  readonly keepsDefault?: boolean;
  /** A condition for the shortcut. If it is false, the following shortcuts are tried. */
  readonly when?: (session: DesignSession) => boolean;
  readonly run: (session: DesignSession, event: KeyboardEvent) => void;
}

const ARROWS: Readonly<Record<string, readonly [number, number]>> = {
  arrowleft: [-1, 0],
  arrowright: [1, 0],
  arrowup: [0, -1],
  arrowdown: [0, 1],
};
const ARROW_KEYS = Object.keys(ARROWS);

/** The editor's shortcuts. The first one that matches a key press is used. */
const SHORTCUTS: readonly Shortcut[] = [
  { keys: ["z"], command: true, shift: false, forDesign: true, repeats: true, run: ({ document }) => document.undo() },
  { keys: ["z", "y"], command: true, forDesign: true, repeats: true, run: ({ document }) => document.redo() },
  { keys: ["d"], command: true, run: duplicateSelection },
  { keys: ["a", "KeyA"], command: true, alt: true, run: selectMatching },
  { keys: ["a"], command: true, forDesign: true, run: selectAll },
  {
    keys: ARROW_KEYS,
    command: true,
    repeats: true,
    run: (session, event) => growSelection(session, ...arrowStep(event)),
  },
  { keys: ["c"], command: true, when: copiesLayers, run: copySelection },
  { keys: ["x"], command: true, run: cutSelection },
  { keys: ["v"], command: true, keepsDefault: true, run: pasteOnKeyPress },
  { keys: ["=", "+"], command: true, forDesign: true, repeats: true, run: zoomIn },
  { keys: ["-"], command: true, forDesign: true, repeats: true, run: zoomOut },
  { keys: ["0", "Digit0"], command: true, forDesign: true, run: zoomToActualSize },
  { keys: ["h"], command: true, shift: true, when: hasSelectedLayers, run: (s) => toggleSelectionFlag(s, "hidden") },
  { keys: ["l"], command: true, shift: true, when: hasSelectedLayers, run: (s) => toggleSelectionFlag(s, "locked") },
  { keys: ["g"], command: true, shift: false, alt: false, run: toggleLayoutGrids },
  { keys: ["enter"], command: true, alt: true, forDesign: true, run: startPresenting },
  { keys: ["Digit1"], shift: true, forDesign: true, run: fitPage },
  { keys: ["Digit2"], shift: true, run: zoomToSelection },
  { keys: ["a"], shift: true, run: wrapSelection },
  { keys: ["r"], shift: true, alt: false, run: () => rulersShown.set(!rulersShown.isOn()) },
  { keys: ["KeyT"], shift: true, alt: true, run: tidyPage },
  { keys: ["delete", "backspace"], run: (session) => deleteSelection(session) },
  { keys: ["escape"], when: ({ editor }) => editor.get().tool !== "select", run: (s) => setTool(s, "select") },
  { keys: ["escape"], run: selectOneLevelUp },
  { keys: ["enter"], shift: true, when: hasSelectedLayers, run: selectParents },
  {
    keys: ["tab"],
    when: isInsideOneBoard,
    repeats: true,
    run: (session, { shiftKey }) => selectSibling(session, shiftKey ? -1 : 1),
  },
  { keys: ["enter"], when: isInsideOneBoard, run: editOrSelectChild },
  { keys: ARROW_KEYS, repeats: true, run: (session, event) => nudgeSelection(session, ...arrowStep(event)) },
  { keys: ["]"], repeats: true, run: (session) => reorderSelection(session, 1) },
  { keys: ["["], repeats: true, run: (session) => reorderSelection(session, -1) },
  toolShortcut("v", "select"),
  toolShortcut("h", "hand"),
  toolShortcut("f", "frame"),
  toolShortcut("r", "rect"),
  toolShortcut("t", "text"),
  toolShortcut("o", "ellipse"),
  toolShortcut("p", "pen"),
  { ...toolShortcut("l", "arrow"), shift: true },
  toolShortcut("l", "line"),
  { keys: ["i"], when: ({ bridge }) => Boolean(bridge.inspirationSearch), run: toggleInspiration },
];

export function findShortcut(session: DesignSession, event: KeyboardEvent): Shortcut | undefined {
  // Windows reports AltGr, which types "[" on many layouts, as Ctrl and Alt.
  const hasCommand = (event.ctrlKey && !event.getModifierState("AltGraph")) || event.metaKey;
  const key = shortcutLetter(event);
  return SHORTCUTS.find(
    ({ keys, command = false, shift = event.shiftKey, alt = event.altKey, when }) =>
      (keys.includes(key) || keys.includes(event.code)) &&
      command === hasCommand &&
      shift === event.shiftKey &&
      alt === event.altKey &&
      (when?.(session) ?? true),
  );
}

function toolShortcut(key: string, tool: DesignTool): Shortcut {
  return { keys: [key], run: (session) => setTool(session, tool) };
}

function arrowStep({ key, shiftKey }: KeyboardEvent): [number, number] {
  const [x, y] = ARROWS[key.toLowerCase()] ?? [0, 0];
  const step = shiftKey ? 10 : 1;
  return [x * step, y * step];
}

function hasSelectedLayers(session: DesignSession): boolean {
  return selectedLayers(session) !== undefined;
}

/**
 * Whether Ctrl+C copies the selected layers and not selected text. While the canvas has the focus, it always copies
 * layers, because text in a panel stays selected after a click on the canvas.
 */
function copiesLayers(): boolean {
  return document.activeElement === findCanvasElement() || !getSelection()?.toString();
}

/**
 * Whether the selection is within a single board, and no control outside the canvas has the focus. Such a control needs
 * Tab and Enter itself.
 */
function isInsideOneBoard(session: DesignSession): boolean {
  const focused = document.activeElement;
  const isOnCanvas = focused === document.body || Boolean(findCanvasElement()?.contains(focused));
  return isOnCanvas && selectedTree(session) !== undefined && !session.editor.get().selection?.boards;
}
