/* Changes tokens together with everything that refers to them. */
import { safeStyleValue } from "@shared/design/style";
import { mapTokenValues, renameTokenName, setTokenValue } from "@shared/design/tokens/token-edits";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import { keepInstanceLooks } from "../components/keep-looks";
import { type DesignSnapshot, mapTrees } from "../document/snapshot";
import { mapChildren } from "../layer-tree";
import { boardModes, type ValueLookup, valuesInMode } from "./bindings";
import { inlineVarRefs, mapOwnStyles, mapStyles, mapVarValues } from "./references";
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
  const renameInText = (text: string) =>
    names.reduce((renamed, [from, to]) => renameTokenName(renamed, from, to), text);
  return restyleDesign(snapshot, renameInText(snapshot.tokens), (style) => mapVarValues(style, renameInText));
}

/**
 * Deletes tokens. Each reference is replaced by the token's value in the mode of the board and frame. Inside an
 * instance whose mode differs from that of its main component, the value becomes an override.
 */
export function deleteTokens(snapshot: DesignSnapshot, names: readonly string[]): DesignSnapshot {
  const tables = tokenTables(snapshot.tokens);
  const deleted = names.filter((name) => tables.defaults.has(name));
  if (deleted.length === 0) return snapshot;
  const defaults: ValueLookup = (name) => tables.defaults.get(name);

  function inlineTokens(value: string, values: ValueLookup): string {
    const shown = new Map(deleted.map((name) => [name, values(name) ?? ""]));
    // Replace the tokens one by one, because they may refer to each other.
    return deleted.reduce((inlined) => inlineVarRefs(inlined, shown), value);
  }

  function inlineLayer(node: DesignNode, around: ValueLookup): DesignNode {
    const values = valuesInMode(node.mode, around, tables);
    return mapOwnStyles(
      mapChildren(node, (child) => inlineLayer(child, values)),
      (style) => mapVarValues(style, (value) => safeStyleValue(inlineTokens(value, values)) ?? value),
    );
  }

  const remaining = deleted.reduce((text, name) => setTokenValue(text, "", name, null), snapshot.tokens);
  let tokens = mapTokenValues(remaining, (value) => inlineTokens(value, defaults));
  // If a token refers to a deleted one whose value differed between modes, declare the token itself in these modes.
  for (const mode of tables.modes) {
    const values = valuesInMode(mode, defaults, tables);
    for (const [name, value] of new Map([...tables.defaults, ...(tables.byMode.get(mode) ?? [])])) {
      if (deleted.includes(name) || !value.includes("var(")) continue;
      const shown = inlineTokens(value, values);
      if (shown !== inlineTokens(value, defaults)) tokens = setTokenValue(tokens, mode, name, shown);
    }
  }
  const modes = boardModes(snapshot.manifest);
  const artboards = mapTrees(snapshot.artboards, (tree, boardId) =>
    inlineLayer(tree, valuesInMode(modes.get(boardId), defaults, tables)),
  );
  const variesByMode = tables.modes.some((mode) => deleted.some((name) => tables.byMode.get(mode)?.has(name)));
  return { ...snapshot, tokens, artboards: variesByMode ? keepInstanceLooks(artboards) : artboards };
}
