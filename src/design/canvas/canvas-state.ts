import type { DesignArtboard } from "@shared/design/types";
import { useCallback, useSyncExternalStore } from "react";
import type { Axis, Box, Point, Size } from "../model/geometry";
import type { DesignSession } from "../model/session";
import type { Line, Mark } from "../model/snapping/marks";
import type { EvenLayers } from "../model/spacing/spacing-layout";
import { createStore, subscribeToAll, type WritableStore } from "../model/store";
import type { Anchor, AnchorRef } from "../model/vector/anchors";

/** What the running gesture shows, in page coordinates. */
export interface GestureFeedback {
  readonly cursor?: string;
  /** The marquee, or the layer being drawn. */
  readonly area?: Box;
  readonly snapLines?: readonly Line[];
  readonly gapMarks?: readonly Mark[];
  readonly insertionLine?: Box;
  readonly label?: PointerLabel;
  readonly guide?: GuideDrag;
  readonly spacing?: { readonly handle: string; readonly layout?: EvenLayers; readonly label?: PointerLabel };
  /** A prototype link that is being drawn. */
  readonly link?: { readonly at: Point; readonly target?: DesignArtboard };
}

interface PointerLabel {
  readonly text: string;
  readonly at: Point;
}

/** Offsets count from the board's corner. */
export interface GuideDrag {
  readonly board: DesignArtboard;
  readonly axis: Axis;
  /** Null for a new guide. */
  readonly from: number | null;
  readonly at: number;
  /** Releasing here removes the guide. */
  readonly off: boolean;
}

/** The path that the pen is drawing. */
export interface PenPath {
  readonly board: string;
  readonly parent: string;
  /** In page coordinates. */
  readonly anchors: readonly Anchor[];
  /** Converts a page point to the parent's inner coordinates. */
  readonly toParent: (point: Point) => Point;
}

/** The state that only the canvas needs; it ends with the canvas. */
export interface CanvasState {
  readonly size: Size;
  /** What a press would select; `node` is null where that is the board itself. */
  readonly hover: { readonly board: string; readonly node: string | null } | null;
  readonly isSpaceHeld: boolean;
  readonly isAltHeld: boolean;
  /** Null between gestures. */
  readonly gesture: GestureFeedback | null;
  /** Grows when layers may have moved without an edit, such as when a font or picture arrives. */
  readonly layoutRevision: number;
  readonly pen: PenPath | null;
  /** In the point editor. */
  readonly selectedAnchor: AnchorRef | null;
}

/** A session with the state of its canvas, so that every action accepts it too. */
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

/** Reads from any of the four stores. `select` must return the same object for as long as its result is equal. */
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
