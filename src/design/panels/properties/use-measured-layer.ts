import { useCallback, useLayoutEffect, useState } from "react";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import {
  findCanvasElement,
  findLayerElement,
  type MeasuredLayer,
  measureLayer,
  measureTextLook,
  type TextLook,
} from "../../canvas/measure";
import { mixedStyle } from "../../model/mixed-style";
import type { BoardSectionProps, MultiSectionProps } from "./section-props";

/** Returns the layer's current box on the canvas; null while it is not rendered. */
export function useMeasuredLayer(props: BoardSectionProps): MeasuredLayer | null {
  return useMeasurement(props, measureLayer);
}

/** Returns how the texts of the layers look now, with `MIXED` for what differs; null while none is rendered. */
export function useTextLook(props: BoardSectionProps, nodes: MultiSectionProps["nodes"]): TextLook | null {
  const ids = nodes.map(({ id }) => id).join(" ");
  const measureAll = useCallback(
    (board: string) => {
      const looks = ids.split(" ").flatMap((id) => measureTextLook(board, id) ?? []);
      const common = (whose: keyof TextLook) => mixedStyle(looks.map((look) => ({ style: look[whose] })));
      return looks.length > 0 ? { layer: common("layer"), parent: common("parent") } : null;
    },
    [ids],
  );
  return useMeasurement(props, measureAll);
}

type Measure<Result> = (board: string, layer: string) => Result | null;

function useMeasurement<Result>({ board, tree, node }: BoardSectionProps, measureNow: Measure<Result>): Result | null {
  const [measured, setMeasured] = useState<Result | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: any change to the board or its tree can move the layer
  useLayoutEffect(() => {
    const measure = () => {
      const next = measureNow(board.id, node.id);
      setMeasured((known) => reuseUnchanged(known, next));
    };
    measure();
    return observeLayer(board.id, node.id, measure);
  }, [board, tree, node.id, measureNow]);

  return measured;
}

/**
 * Calls the listener when the layer's box may have changed without an edit: a font or image has loaded, or the board
 * was mounted. Returns the unsubscribe function.
 */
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
