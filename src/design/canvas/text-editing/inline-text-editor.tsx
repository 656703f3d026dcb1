import type { DesignNode } from "@shared/design/types";
import { useContext, useLayoutEffect, useState } from "react";
import { isSameLayer } from "../../model/editor-store";
import { findNode } from "../../model/layer-tree";
import { boardTree } from "../../model/session";
import { useDesignSession, useLayerState } from "../../session-context";
import { CanvasBoardContext } from "../boards/canvas-board-context";
import { TextContent } from "../layers/text-content";
import { findLayerElement } from "../measure";
import { listenForEditorEvents } from "./editor-events";
import { RichTextToolbar } from "./rich-text-toolbar";
import { openTextEditor, type TextEditor } from "./text-editor";

interface TextLayerProps {
  readonly board: string;
  readonly node: DesignNode;
}

/** The content of a text layer. The layer's element stays the same when editing starts. */
export function EditableText({ node }: Pick<TextLayerProps, "node">) {
  const board = useContext(CanvasBoardContext);
  return board === null ? <TextContent node={node} /> : <CanvasText board={board} node={node} />;
}

function CanvasText({ board, node }: TextLayerProps) {
  const target = { board, node: node.id };
  const isEdited = useLayerState(target, ({ editing }) => isSameLayer(editing, target));
  return isEdited ? <InlineTextEditor board={board} node={node} /> : <TextContent node={node} />;
}

/**
 * The in-place editor of a text. It renders no children, because the editor manages the children of the layer's element
 * while this component is mounted.
 */
function InlineTextEditor({ board, node }: TextLayerProps) {
  const session = useDesignSession();
  const [editor, setEditor] = useState<TextEditor>();
  const { id } = node;

  useLayoutEffect(() => {
    // Read the layer from the document, because `node` can be out of date: when the layer's tag changes, the previous
    // editor saves its text only after this component has rendered.
    const tree = boardTree(session, board);
    const layer = tree && findNode(tree, id);
    const element = findLayerElement(board, id);
    if (!layer || layer.hidden || !(element instanceof HTMLElement)) return session.editor.set({ editing: null });
    const opened = openTextEditor(session, { board, node: id }, layer, element);
    const stopListening = listenForEditorEvents(opened);
    setEditor(opened);
    return () => {
      stopListening();
      opened.dispose();
    };
  }, [session, board, id]);
  useLayoutEffect(() => editor?.showLayer(node), [editor, node]);

  return editor && <RichTextToolbar editor={editor} />;
}
