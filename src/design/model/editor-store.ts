import type { DesignArtboard, DesignNode, DesignStyle } from "@shared/design/types";
import type { BoardBuildState } from "./board-build-states";
import type { SizeContext } from "./layout/size-modes";
import type { DesignSelection, LayerRef } from "./selection";
import { createStore, type WritableStore } from "./store";
import type { ShapeTool } from "./vector/vector-nodes";

export type DrawingTool = "frame" | "rect" | "text" | "image";
export type DesignTool = "select" | "hand" | "pen" | DrawingTool | ShapeTool;

/**
 * The last copied layers of one board, or the last copied boards. This includes fields that are missing in the HTML on
 * the system clipboard.
 */
export type DesignClipboard =
  | {
      readonly kind: "layers";
      readonly board: string;
      readonly layers: readonly DesignNode[];
      /** The size context of each layer, in the same order. */
      readonly sizeContexts: readonly SizeContext[];
      /** The text style that each layer inherited, in the same order. */
      readonly textStyles: readonly DesignStyle[];
    }
  | { readonly kind: "boards"; readonly boards: readonly BoardCopy[] };

export interface BoardCopy {
  readonly entry: DesignArtboard;
  readonly tree: DesignNode;
}

export interface EditorState {
  /** The selected boards or layers. The session removes what no longer exists on the current page. */
  readonly selection: DesignSelection | null;
  /** The id of the page that the user chose. To get the page, use `currentPage`, which falls back to the first one. */
  readonly pageId: string | null;
  readonly tool: DesignTool;
  /** The layer that is being edited in place. Editing ends when the layer is no longer selected. */
  readonly editing: LayerRef | null;
  /** The layer that the pointer is on in a panel. */
  readonly hover: LayerRef | null;
  readonly leftTab: string;
  readonly hint: string | null;
  /** Whether prototype links are shown on the canvas. */
  readonly linksShown: boolean;
  readonly presenting: boolean;
  /** The id of the board whose code the copy dialog shows. */
  readonly codeBoard: string | null;
  /** Whether the version history covers the canvas. */
  readonly historyOpen: boolean;
  /** Whether Inspiration covers the work area. */
  readonly inspirationOpen: boolean;
  readonly importOpen: boolean;
  /** The board or frame for which the "Generate an image" dialog was opened. */
  readonly imageTarget: DesignSelection | null;
  /** The open context menu. Its target is null on the empty canvas. */
  readonly contextMenu: {
    readonly at: { readonly x: number; readonly y: number };
    readonly target: DesignSelection | null;
  } | null;
  readonly clipboard: DesignClipboard | null;
  /** A counter that increases each time the agent's prompt should get the focus. */
  readonly askFocus: number;
  /** The ids of boards that the canvas marks as new. */
  readonly marked: ReadonlySet<string>;
  /** The agent's progress with each board that it is building, by board id. */
  readonly progress: ReadonlyMap<string, BoardBuildState>;
}

export interface EditorStore extends WritableStore<EditorState> {
  /** Calls the listener only when this layer starts or stops being selected, hovered or edited. */
  subscribeToLayer(layer: LayerRef, listener: () => void): () => void;
}

const INITIAL_STATE: EditorState = {
  selection: null,
  pageId: null,
  tool: "select",
  editing: null,
  hover: null,
  leftTab: "design",
  hint: null,
  linksShown: false,
  presenting: false,
  codeBoard: null,
  historyOpen: false,
  inspirationOpen: false,
  importOpen: false,
  imageTarget: null,
  contextMenu: null,
  clipboard: null,
  askFocus: 0,
  marked: new Set(),
  progress: new Map(),
};

export function createEditorStore(): EditorStore {
  const store = createStore(INITIAL_STATE);
  const listenersByLayer = new Map<string, Set<() => void>>();
  let previous = store.get();

  store.subscribe(() => {
    const keys = changedLayerKeys(previous, store.get());
    previous = store.get();
    for (const key of keys) for (const listener of [...(listenersByLayer.get(key) ?? [])]) listener();
  });

  return {
    ...store,
    subscribeToLayer(layer, listener) {
      const key = layerKey(layer);
      const listeners = listenersByLayer.get(key) ?? new Set();
      listenersByLayer.set(key, listeners.add(listener));
      return () => {
        listeners.delete(listener);
        if (listeners.size === 0) listenersByLayer.delete(key);
      };
    },
  };
}

export function isSameLayer(one: LayerRef | null, other: LayerRef): boolean {
  return one?.board === other.board && one.node === other.node;
}

function changedLayerKeys(previous: EditorState, next: EditorState): Set<string> {
  const layersOf = (state: EditorState): (LayerRef | null)[] => [
    previous.editing === next.editing ? null : state.editing,
    previous.hover === next.hover ? null : state.hover,
    ...(previous.selection === next.selection ? [] : selectedLayers(state.selection)),
  ];
  return new Set([...layersOf(previous), ...layersOf(next)].flatMap((layer) => (layer ? [layerKey(layer)] : [])));
}

function selectedLayers(selection: DesignSelection | null): LayerRef[] {
  return selection?.nodes.map((node) => ({ board: selection.board, node })) ?? [];
}

export function layerKey({ board, node }: LayerRef): string {
  return `${board}/${node}`;
}
