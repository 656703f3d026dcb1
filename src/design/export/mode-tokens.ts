import { safeTokens } from "@shared/design/tokens/scoped-token-css";
import { DEFAULT_TOKEN_MODE } from "@shared/design/tokens/token-blocks";
import type { DesignNode } from "@shared/design/types";
import { mapChildren } from "../model/layer-tree";
import { type TokenValues, tokenTables } from "../model/tokens/token-modes";
import { filterUsedTokens } from "./used-tokens";

/** Returns the tokens that a frame's own mode sets on it; none if the mode is not declared. */
export function modeDeclarations(tokensCss: string, mode: string | undefined): TokenValues {
  const { defaults, byMode } = tokenTables(tokensCss);
  if (!mode) return new Map();
  return safeTokens(mode === DEFAULT_TOKEN_MODE ? defaults : (byMode.get(mode) ?? new Map()));
}

/** Adds the values of each frame's own token mode to its style, for output without the design's style sheet. */
export function inlineModeTokens(node: DesignNode, tokensCss: string): DesignNode {
  const layer = mapChildren(node, (child) => inlineModeTokens(child, tokensCss));
  const declared = modeDeclarations(tokensCss, node.mode);
  if (declared.size === 0) return layer;
  const used = filterUsedTokens(new Map([...tokenTables(tokensCss).defaults, ...declared]), [layer]);
  const declarations = [...declared].filter(([name]) => used.has(name));
  return { ...layer, style: { ...Object.fromEntries(declarations), ...layer.style } };
}
