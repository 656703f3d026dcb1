import type { DesignNode, DesignVectorPath } from "@shared/design/types";
import { roundTo } from "@shared/design/values";
import { pxNumber } from "../css-values";
import type { Box } from "../geometry";
import { parsePathData } from "./parse-path-data";
import { mapPathPoints, pathString } from "./path-commands";

export interface FittedPaths {
  readonly viewBox: string;
  /** Whether the drawing must be stretched to the layer's box, because the layer's size in pixels is unknown. */
  readonly stretch: boolean;
  readonly paths: readonly DesignVectorPath[];
}

export function parseViewBox(text = ""): Box {
  const numbers = text
    .trim()
    .split(/[\s,]+/)
    .map(Number);
  const [x = 0, y = 0, width = 0, height = 0] = numbers;
  const isValid = numbers.length === 4 && numbers.every(Number.isFinite) && width >= 0 && height >= 0;
  return isValid ? { x, y, width, height } : { x: 0, y: 0, width: 100, height: 100 };
}

export function viewBoxText({ x, y, width, height }: Box): string {
  return [x, y, width, height].map((value) => roundTo(value)).join(" ");
}

/** Converts a vector's paths to the layer's own pixels, so that strokes keep their width at any size. */
export function fitVectorPaths(
  node: DesignNode,
  width = pxNumber(node.style.width),
  height = pxNumber(node.style.height),
): FittedPaths {
  const source = parseViewBox(node.viewBox);
  const paths = node.paths ?? [];
  if (!width || !height) return { viewBox: viewBoxText(source), stretch: true, paths };
  const scaleX = source.width > 0 ? width / source.width : 1;
  const scaleY = source.height > 0 ? height / source.height : 1;
  const fitsAlready = source.x === 0 && source.y === 0 && Math.abs(scaleX - 1) < 1e-9 && Math.abs(scaleY - 1) < 1e-9;
  const rescale = (path: DesignVectorPath): DesignVectorPath => {
    const commands = mapPathPoints(parsePathData(path.d), ({ x, y }) => ({
      x: (x - source.x) * scaleX,
      y: (y - source.y) * scaleY,
    }));
    return { ...path, d: pathString(commands) };
  };
  return {
    viewBox: viewBoxText({ x: 0, y: 0, width, height }),
    stretch: false,
    paths: fitsAlready ? paths : paths.map(rescale),
  };
}
