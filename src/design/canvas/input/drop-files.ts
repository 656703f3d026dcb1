import { dropImages } from "../../actions/create-layers";
import { showHint } from "../../actions/editor";
import { containerFrameOf } from "../../model/picking";
import { boardTree, type DesignSession } from "../../model/session";
import { findLayerElement, pointInFrame, targetAtPoint } from "../measure";

export function allowFileDrop(event: DragEvent): void {
  if (!event.dataTransfer?.types.includes("Files")) return;
  event.preventDefault();
  event.dataTransfer.dropEffect = "copy";
}

/** Adds dropped image files to the frame under the pointer. */
export function dropFiles(session: DesignSession, event: DragEvent): void {
  const files = Array.from(event.dataTransfer?.files ?? []);
  if (files.length === 0) return;
  event.preventDefault();
  const client = { x: event.clientX, y: event.clientY };
  const target = targetAtPoint(client, true);
  const tree = boardTree(session, target?.board);
  const frame = target && tree && containerFrameOf(tree, target.leaf);
  const element = target && frame && findLayerElement(target.board, frame.id);
  if (!element) showHint(session, "Drop images onto an artboard");
  else void dropImages(session, target.board, frame.id, pointInFrame(element, client), files);
}
