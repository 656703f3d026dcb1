import type { DesignArtboard } from "@shared/design/types";
import { useCallback, useSyncExternalStore } from "react";
import type { Axis, Box, Point, Size } from "../model/geometry";
import type { DesignSession } from "../model/session";
import type { Line, Mark } from "../model/snapping/marks";
import type { EvenLayers } from "../model/spacing/spacing-layout";
import { createStore, subscribeToAll, type WritableStore } from "../model/store";
import type { Anchor, AnchorRef } from "../model/vector/anchors";

/** The marks that the current gesture shows, in page coordinates. */
export interface GestureFeedback {
  readonly cursor?: string;
  /** The area of the marquee, or of the layer that is being drawn. */
  readonly area?: Box;
  readonly snapLines?: readonly Line[];
  readonly gapMarks?: readonly Mark[];
  readonly insertionLine?: Box;
  readonly label?: PointerLabel;
  readonly guide?: GuideDrag;
  readonly spacing?: { readonly handle: string; readonly layout?: EvenLayers; readonly label?: PointerLabel };
  /** A prototype link that the user is drawing. */
  readonly link?: { readonly at: Point; readonly target?: DesignArtboard };
}

interface PointerLabel {
  readonly text: string;
  readonly at: Point;
}

/** The drag of a ruler guide. Offsets are relative to the board's corner. */
export interface GuideDrag {
  readonly board: DesignArtboard;
  readonly axis: Axis;
  /** The guide's offset before the drag; null for a new guide. */
  readonly from: number | null;
  readonly at: number;
  /** Whether the guide would be removed if it were released here. */
  readonly off: boolean;
}

/** The path that the pen is drawing. */
export interface PenPath {
  readonly board: string;
  readonly parent: string;
  /** The path's anchors, in page coordinates. */
  readonly anchors: readonly Anchor[];
  /** Converts a page point to the parent's inner coordinates. */
  readonly toParent: (point: Point) => Point;
}

/** State that only the canvas uses. It is discarded when the canvas is unmounted. */
export interface CanvasState {
  readonly size: Size;
  /**
   * The board under the pointer, which therefore renders its layers instead of a picture. `node` is the layer that a
   * press would select, if any.
   */
  readonly hover: { readonly board: string; readonly node: string | null } | null;
  readonly isSpaceHeld: boolean;
  readonly isAltHeld: boolean;
  /** The marks of the current gesture; null if there is none. */
  readonly gesture: GestureFeedback | null;
  /**
   * A counter that increases when layers may have moved without an edit, for example because a font or image has
   * loaded.
   */
  readonly layoutRevision: number;
  readonly pen: PenPath | null;
  /** The anchor that is selected in the point editor. */
  readonly selectedAnchor: AnchorRef | null;
}

/**
 * A design session together with the state of its canvas. It extends `DesignSession`, so that every editing action
 * accepts it.
 */
export interface Canvas extends DesignSession {
  readonly state: WritableStore<CanvasState>;
}

export function createCanvas(session: DesignSession): Canvas {
  const state = createStore<CanvasState>({
    size: { width: 0, height: 0 },
    hover: null,
    isSpaceHeld: false,
    isAltHeld: false,
    gesture: null,
    layoutRevision: 0,
    pen: null,
    selectedAnchor: null,
  });
  return { ...session, state };
}

/**
 * Subscribes a component to all four stores of the canvas. `select` must return the same object as long as its result
 * is equal.
 */
export function useCanvasValue<Value>(canvas: Canvas, select: (canvas: Canvas) => Value): Value {
  const subscribe = useCallback(
    (listener: () => void) => subscribeToAll([canvas.document, canvas.editor, canvas.viewport, canvas.state], listener),
    [canvas],
  );
  return useSyncExternalStore(subscribe, () => select(canvas));
}

export function useCanvasState<Value>({ state }: Canvas, select: (state: CanvasState) => Value): Value {
  return useSyncExternalStore(state.subscribe, () => select(state.get()));
}

export function isPanMode({ editor, state }: Canvas): boolean {
  return editor.get().tool === "hand" || state.get().isSpaceHeld;
}

export function markLayoutChanged({ state }: Canvas): void {
  state.set({ layoutRevision: state.get().layoutRevision + 1 });
}
