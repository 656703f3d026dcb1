import { useLayoutEffect, useState } from "react";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import { findCanvasElement, findLayerElement, type MeasuredLayer, measureLayer } from "../../canvas/measure";
import type { BoardSectionProps } from "./section-props";

/** The layer's present box on the canvas; null while it is not rendered. */
export function useMeasuredLayer({ board, tree, node }: BoardSectionProps): MeasuredLayer | null {
  const [measured, setMeasured] = useState<MeasuredLayer | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: any change to the board or its tree can move the layer
  useLayoutEffect(() => {
    const measure = () => {
      const next = measureLayer(board.id, node.id);
      setMeasured((known) => reuseUnchanged(known, next));
    };
    measure();
    return observeLayer(board.id, node.id, measure);
  }, [board, tree, node.id]);

  return measured;
}

/** Reports changes that no edit caused: a font or picture that arrives, or a board that mounts late. */
function observeLayer(boardId: string, layerId: string, onChange: () => void): () => void {
  const element = findLayerElement(boardId, layerId);
  if (element) {
    const resizes = new ResizeObserver(onChange);
    resizes.observe(element);
    return () => resizes.disconnect();
  }
  const canvas = findCanvasElement();
  const mounts = new MutationObserver(onChange);
  if (canvas) mounts.observe(canvas, { childList: true, subtree: true });
  return () => mounts.disconnect();
}
