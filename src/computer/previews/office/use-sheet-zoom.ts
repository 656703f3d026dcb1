import { type RefObject, useLayoutEffect, useState } from "react";
import { type Size, useElementSize } from "../use-element-size";

const MIN_ZOOM = 0.6;
const MAX_ZOOM = 2.4;
/** The smallest zoom for fitting the height. Below it, a long sheet scrolls instead. */
const MIN_HEIGHT_RATIO = 0.85;
/** Smaller changes are ignored, so that the zoom cannot oscillate. */
const ZOOM_TOLERANCE = 0.02;
const MARGIN: Size = { width: 12, height: 42 };

/** The CSS zoom at which the table fits its box. */
export function useSheetZoom(
  box: RefObject<HTMLElement | null>,
  table: RefObject<HTMLElement | null>,
  rows: unknown,
): number {
  const [zoom, setZoom] = useState(1);
  const { width, height } = useElementSize(box);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other rows give the table another size
  useLayoutEffect(() => {
    if (!table.current) return;
    const available = { width: width - MARGIN.width, height: height - MARGIN.height };
    // An element's offset size does not include its own zoom.
    const fitting = sheetFitScale(available, { width: table.current.offsetWidth, height: table.current.offsetHeight });
    setZoom((current) => (Math.abs(fitting - current) > ZOOM_TOLERANCE ? fitting : current));
  }, [table, width, height, rows]);
  return zoom;
}

export function sheetFitScale(available: Size, table: Size): number {
  if (Math.min(available.width, available.height, table.width, table.height) <= 0) return 1;
  const ratio = Math.min(available.width / table.width, Math.max(available.height / table.height, MIN_HEIGHT_RATIO));
  return Math.min(MAX_ZOOM, Math.max(MIN_ZOOM, ratio));
}
