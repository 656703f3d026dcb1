/* Changes to tokens that must reach everything that refers to them. */
import { safeStyleValue } from "@shared/design/style";
import type { DesignStyle } from "@shared/design/types";
import { type DesignSnapshot, mapTrees } from "../document/snapshot";
import { inlineVarRefs, mapStyles, mapVarValues } from "./references";
import { mapTokenValues, renameTokenName, setTokenValue } from "./token-edits";
import { tokenTables } from "./token-modes";

export function restyleDesign(
  snapshot: DesignSnapshot,
  tokens: string,
  map: (style: DesignStyle) => DesignStyle,
): DesignSnapshot {
  if (tokens === snapshot.tokens) return snapshot;
  return { ...snapshot, tokens, artboards: mapTrees(snapshot.artboards, (tree) => mapStyles(tree, map)) };
}

export function renameTokens(snapshot: DesignSnapshot, names: readonly (readonly [string, string])[]): DesignSnapshot {
  const rename = (text: string) => names.reduce((renamed, [from, to]) => renameTokenName(renamed, from, to), text);
  return restyleDesign(snapshot, rename(snapshot.tokens), (style) => mapVarValues(style, rename));
}

/** Every reference to a deleted token becomes its default value. */
export function deleteTokens(snapshot: DesignSnapshot, names: readonly string[]): DesignSnapshot {
  const deleted = new Map([...tokenTables(snapshot.tokens).defaults].filter(([name]) => names.includes(name)));
  const keys = [...deleted.keys()];
  // One pass per token, because the deleted tokens may refer to each other.
  const inline = (value: string) => keys.reduce((inlined) => inlineVarRefs(inlined, deleted), value);
  const remaining = keys.reduce((text, name) => setTokenValue(text, "", name, null), snapshot.tokens);
  return restyleDesign(snapshot, mapTokenValues(remaining, inline), (style) =>
    mapVarValues(style, (value) => safeStyleValue(inline(value)) ?? value),
  );
}
