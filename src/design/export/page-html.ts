/* The pages that the shell renders for pictures and videos. */
import type { DesignArtboard, DesignNode, DesignShader } from "@shared/design/types";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { shaderPaintScript } from "../canvas/shader/shader-paint-script";
import type { Size } from "../model/geometry";
import { shadersToFallback } from "../model/paint/shaders";
import { exportCode } from "./export-code";
import { inheritedTextStyle } from "./inherited-style";
import { withSize } from "./prepare-layers";

/** These depend on the parent that the layer leaves, whose effect is in its size. */
const PARENT_SIZES = ["min-width", "max-width", "min-height", "max-height", "flex", "flex-grow", "aspect-ratio"];

/** A whole board, with shaders as still gradients. */
export function boardHtml(board: DesignArtboard, tree: DesignNode, tokens: string): string {
  const { name, width, height, mode } = board;
  // The page stays on this computer, so it takes its fonts from where the editor does.
  return exportCode("html", [tree], { name, tokens, mode, board: { width, height }, fontService: APP_CONFIG });
}

/** A whole board that plays its shaders too. */
export function playingBoardHtml(board: DesignArtboard, tree: DesignNode, tokens: string): string {
  const shaders: DesignShader[] = [];
  const [still = tree] = shadersToFallback([tree], shaders);
  return boardHtml(board, still, tokens) + shaderPaintScript(shaders);
}

interface LayerOnBoard {
  readonly board: DesignArtboard;
  readonly tree: DesignNode;
  readonly layer: DesignNode;
  /** Its size on the canvas. */
  readonly size: Size;
  /** Its computed `display`, which its parent may have changed. */
  readonly display: string;
}

/** One layer alone, as it looks on its board. */
export function layerHtml({ board, tree, layer, size, display }: LayerOnBoard, tokens: string): string {
  const style = Object.entries(withSize(layer, size).style).filter(([property]) => !PARENT_SIZES.includes(property));
  return exportCode("html", [{ ...layer, style: { ...Object.fromEntries(style), display } }], {
    name: layer.name,
    tokens,
    mode: board.mode,
    inherit: inheritedTextStyle(tree, layer.id, tokens),
    fontService: APP_CONFIG,
  });
}
