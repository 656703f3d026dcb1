import { DEFAULT_TOKEN_MODE } from "@shared/design/tokens/token-blocks";
import type { DesignNode } from "@shared/design/types";
import { mapChildren } from "../layer-tree";
import { inlineVarRefs, mapOwnStyles, mapVarValues, resolveTokens } from "./references";
import { type TokenValues, tokenTables, tokenValues } from "./token-modes";

/**
 * Replaces references to tokens that the text `toTokens` lacks with their values in `fromTokens`. Use it for layers
 * from another design or version. `mode` is that of the layer's board.
 */
export function inlineForeignTokens(
  layer: DesignNode,
  fromTokens: string,
  toTokens: string,
  mode?: string,
): DesignNode {
  const { defaults, byMode } = tokenTables(fromTokens);
  const own = tokenValues(toTokens);
  function valuesIn(nodeMode: string | undefined, around: TokenValues): TokenValues {
    const declared = nodeMode === DEFAULT_TOKEN_MODE ? defaults : nodeMode && byMode.get(nodeMode);
    return declared ? new Map([...around, ...declared]) : around;
  }
  const resolveForeign = (values: TokenValues): TokenValues =>
    new Map(
      [...values].filter(([name]) => !own.has(name)).map(([name, value]) => [name, resolveTokens(value, values)]),
    );

  /** `around` has the token values that the layer inherits, `foreign` the resolved ones that this design lacks. */
  function inlineTokens(node: DesignNode, around: TokenValues, foreign: TokenValues): DesignNode {
    const values = valuesIn(node.mode, around);
    const resolved = values === around ? foreign : resolveForeign(values);
    const inlined = mapChildren(node, (child) => inlineTokens(child, values, resolved));
    return mapOwnStyles(inlined, (style) => mapVarValues(style, (value) => inlineVarRefs(value, resolved)));
  }
  const boardValues = valuesIn(mode, defaults);
  return inlineTokens(layer, boardValues, resolveForeign(boardValues));
}
