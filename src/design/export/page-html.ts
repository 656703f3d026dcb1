/* Creates the pages that the shell renders for images and videos. */
import type { DesignArtboard, DesignNode, DesignShader } from "@shared/design/types";
import { mapStyleValues, unitsToPixels } from "@shared/design/viewport-units";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { shaderPaintScript } from "../canvas/shader/shader-paint-script";
import type { Size } from "../model/geometry";
import { shadersToFallback } from "../model/paint/shaders";
import { exportCode } from "./export-code";
import { inheritedTextStyle } from "./inherited-style";
import { withSize } from "./prepare-layers";

/**
 * The properties that depend on the layer's parent, which is not exported. Their effect is included in the measured
 * size.
 */
const PARENT_SIZES = ["min-width", "max-width", "min-height", "max-height", "flex", "flex-grow", "aspect-ratio"];

/** Returns a page with a whole board, in which shaders are still gradients. */
export function boardHtml(board: DesignArtboard, tree: DesignNode, tokens: string): string {
  const { name, width, height, mode } = board;
  const inPixels = unitsToPixels(board);
  return exportCode("html", [mapStyleValues(tree, inPixels)], {
    name,
    tokens: inPixels(tokens),
    mode,
    board: { width, height },
    // The page is only rendered on this computer, so it can use the same font service as the editor.
    fontService: APP_CONFIG,
  });
}

/** Returns a page with a whole board, in which shaders are animated. */
export function boardToStandaloneHtml(board: DesignArtboard, tree: DesignNode, tokens: string): string {
  const shaders: DesignShader[] = [];
  const [still = tree] = shadersToFallback([tree], shaders);
  return boardHtml(board, still, tokens) + shaderPaintScript(shaders);
}

interface LayerOnBoard {
  readonly board: DesignArtboard;
  readonly tree: DesignNode;
  readonly layer: DesignNode;
  /** The layer's size on the canvas. */
  readonly size: Size;
  /** The layer's computed `display`, which can depend on its parent. */
  readonly display: string;
}

/** Returns a page with a single layer that looks the same as on its board. */
export function layerHtml({ board, tree, layer, size, display }: LayerOnBoard, tokens: string): string {
  const style = Object.entries(withSize(layer, size).style).filter(([property]) => !PARENT_SIZES.includes(property));
  // Browsers compute another `display` for a text with a maximum number of lines, which would lose its ellipsis.
  const isClamped = "-webkit-line-clamp" in layer.style;
  const inPixels = unitsToPixels(board);
  const sized = { ...layer, style: { ...Object.fromEntries(style), ...(!isClamped && { display }) } };
  return exportCode("html", [mapStyleValues(sized, inPixels)], {
    name: layer.name,
    tokens: inPixels(tokens),
    mode: board.mode,
    inherit: inheritedTextStyle(mapStyleValues(tree, inPixels), layer.id, inPixels(tokens)),
    fontService: APP_CONFIG,
  });
}
