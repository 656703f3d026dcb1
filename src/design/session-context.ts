import { createContext, useCallback, useContext, useSyncExternalStore } from "react";
import type { DocumentState } from "./model/document/document-store";
import type { EditorState } from "./model/editor-store";
import type { LayerRef } from "./model/selection";
import { type DesignSession, subscribeToSession } from "./model/session";

/*
 * Hooks that subscribe components to the open design. A component renders again when its selector's result changes,
 * compared by identity. Selectors must therefore return stored objects or primitives, never a new object or array.
 */

export const DesignSessionContext = createContext<DesignSession | null>(null);

export function useDesignSession(): DesignSession {
  const session = useContext(DesignSessionContext);
  if (!session) throw new Error("useDesignSession needs a DesignSessionContext");
  return session;
}

export function useDesignDocument<Value>(select: (state: DocumentState) => Value): Value {
  const { document } = useDesignSession();
  return useSyncExternalStore(document.subscribe, () => select(document.get()));
}

export function useEditorState<Value>(select: (state: EditorState) => Value): Value {
  const { editor } = useDesignSession();
  return useSyncExternalStore(editor.subscribe, () => select(editor.get()));
}

/** Subscribes to values that depend on both the document and the editor, such as `currentPage` or `selectedTree`. */
export function useSessionValue<Value>(select: (session: DesignSession) => Value): Value {
  const session = useDesignSession();
  const subscribe = useCallback((listener: () => void) => subscribeToSession(session, listener), [session]);
  return useSyncExternalStore(subscribe, () => select(session));
}

/**
 * Subscribes to the state of one layer, such as whether it is selected, hovered or edited. Changes to other layers do
 * not render the component.
 */
export function useLayerState<Value>({ board, node }: LayerRef, select: (state: EditorState) => Value): Value {
  const { editor } = useDesignSession();
  const subscribe = useCallback(
    (listener: () => void) => editor.subscribeToLayer({ board, node }, listener),
    [editor, board, node],
  );
  return useSyncExternalStore(subscribe, () => select(editor.get()));
}
