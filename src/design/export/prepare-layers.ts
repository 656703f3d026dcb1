/*
 * Replaces layers with plain ones that need neither the design's files nor its renderer, because exported code has
 * neither.
 */
import { fadedInStyle } from "@shared/design/animations";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import type { Size } from "../model/geometry";
import { mapChildren } from "../model/layer-tree";
import { shadersToFallback } from "../model/paint/shaders";
import { prepareTextBlocks } from "../model/text/text-export";
import { inlineTextStyles } from "../model/tokens/text-styles";
import { maskGroupsForExport } from "../model/vector/masks";
import { applyInheritedStyle } from "./inherited-style";
import { inlineModeTokens } from "./mode-tokens";
import { separateFlow, withoutMasks } from "./native/placed-layers";

export interface PrepareOptions {
  readonly tokens: string;
  readonly isNative: boolean;
}

const PLACEMENT = [
  ...["position", "left", "top", "right", "bottom", "inset"],
  ...["transform", "translate", "rotate", "scale"],
  ...["margin", "margin-top", "margin-right", "margin-bottom", "margin-left"],
];

export function prepareLayers(roots: readonly DesignNode[], options: PrepareOptions): readonly DesignNode[] {
  const { tokens, isNative } = options;
  const inModes = roots.map((root) => inlineModeTokens(root, tokens));
  const drawn = shadersToFallback(inModes.map(fadedIn)).map(isNative ? withoutMasks : maskGroupsForExport);
  const prepared = inlineTextStyles(drawn, tokens).map((root) => prepareTextBlocks(root, isNative));
  return isNative ? prepared.map(separateFlow) : prepared;
}

function fadedIn(layer: DesignNode): DesignNode {
  return mapChildren({ ...layer, style: { ...layer.style, ...fadedInStyle(layer.style) } }, fadedIn);
}

export function prepareRoots(
  roots: readonly DesignNode[],
  inherited: DesignStyle,
  options: PrepareOptions,
): readonly DesignNode[] {
  return prepareLayers(roots, options).map((root) => applyInheritedStyle(root, inherited, options));
}

/** Gives a board's root layer the size of the board, so that the layer can be used without the board. */
export function withBoardSize(root: DesignNode, size: Size): DesignNode {
  const { style } = withSize(root, size);
  const hasBackground = "background" in style || "background-color" in style;
  return { ...root, style: { ...style, overflow: "hidden", ...(!hasBackground && { "background-color": "#ffffff" }) } };
}

/** Makes a board's root layer fill the screen of an app, as it fills the board on the canvas. */
export function fillingScreen(root: DesignNode): DesignNode {
  return { ...root, style: { ...root.style, width: "100%", height: "100%" } };
}

/** Removes a layer's position and gives it a fixed size. Its absolute children are still positioned relative to it. */
export function withSize(layer: DesignNode, { width, height }: Size): DesignNode {
  const style = Object.fromEntries(Object.entries(layer.style).filter(([property]) => !PLACEMENT.includes(property)));
  const size = { width: `${Math.round(width)}px`, height: `${Math.round(height)}px` };
  return { ...layer, style: { ...style, position: "relative", ...size } };
}
