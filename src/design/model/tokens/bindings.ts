/*
 * Binds the text or visibility of layers to variables. Neither is CSS, so the variables' values are written into the
 * layers, and files always contain the displayed values.
 */
import { allArtboards } from "@shared/design/manifest";
import { DEFAULT_TOKEN_MODE } from "@shared/design/tokens/token-blocks";
import type { DesignManifest, DesignNode } from "@shared/design/types";
import { omitUndefined, undefinedIfEmpty } from "@shared/design/values";
import { type BoardTrees, type DesignSnapshot, mapTrees } from "../document/snapshot";
import { findNode, mapChildren, withFields } from "../layer-tree";
import { truncateText } from "../text/run-edits";
import { type TokenTables, tokenTables } from "./token-modes";
import { parseBooleanToken, tokenKind, unquoteToken } from "./variables";

export type BindingKind = "text" | "visible";
export type ValueLookup = (name: string) => string | undefined;

/** Binds a layer to a variable; without a variable, removes the binding. */
export function setLayerBinding(node: DesignNode, kind: BindingKind, variable?: string): DesignNode {
  if (node.bind?.[kind] === variable || (kind === "text" && node.type !== "text")) return node;
  return withFields(node, { bind: undefinedIfEmpty(omitUndefined({ ...node.bind, [kind]: variable })) });
}

/**
 * Removes the bindings of layers whose text or visibility was edited directly. Another program, such as Git, can also
 * change a variable together with the layers that follow it; these stay bound.
 */
export function dropEditedBindings(previous: BoardTrees, next: DesignSnapshot): BoardTrees {
  /** The previous boards with the new values of the variables. */
  let updated: BoardTrees | undefined;
  return mapTrees(next.artboards, (tree, boardId) => {
    const before = previous.get(boardId);
    if (!before || before === tree) return tree;
    return dropEdited(before, tree, (id) => {
      updated ??= applyBoundVariables({ ...next, artboards: previous });
      return findNode(updated.get(boardId) ?? before, id);
    });
  });
}

function dropEdited(
  previousTree: DesignNode,
  node: DesignNode,
  findUpdated: (id: string) => DesignNode | undefined,
): DesignNode {
  if (!holdsBindings(node)) return node;
  const before = findNode(previousTree, node.id);
  if (before === node) return node;
  let layer = mapChildren(node, (child) => dropEdited(previousTree, child, findUpdated));
  const isEdited = (field: "text" | "hidden") =>
    before?.[field] !== node[field] && findUpdated(node.id)?.[field] !== node[field];
  if (before?.bind?.text && isEdited("text")) layer = setLayerBinding(layer, "text");
  if (before?.bind?.visible && isEdited("hidden")) layer = setLayerBinding(layer, "visible");
  return layer;
}

/**
 * Writes the values of bound variables into the layers. With `previous`, boards that cannot have changed are skipped.
 */
export function applyBoundVariables(next: DesignSnapshot, previous?: DesignSnapshot): BoardTrees {
  const hasSameValues = previous?.tokens === next.tokens && previous.manifest === next.manifest;
  let modes: ReadonlyMap<string, string | undefined> | undefined;
  return mapTrees(next.artboards, (tree, boardId) => {
    if ((hasSameValues && previous.artboards.get(boardId) === tree) || !holdsBindings(tree)) return tree;
    modes ??= boardModes(next.manifest);
    const tables = tokenTables(next.tokens);
    const values = valuesInMode(modes.get(boardId), (name) => tables.defaults.get(name), tables);
    return applyVariableBindings(tree, values, tables);
  });
}

export function boardModes(manifest: DesignManifest): Map<string, string | undefined> {
  return new Map(allArtboards(manifest).map(({ id, mode }) => [id, mode]));
}

export function valuesInMode(mode: string | undefined, around: ValueLookup, tables: TokenTables): ValueLookup {
  if (!mode) return around;
  const own = mode === DEFAULT_TOKEN_MODE ? tables.defaults : tables.byMode.get(mode);
  return (name) => own?.get(name) ?? around(name);
}

function applyVariableBindings(node: DesignNode, around: ValueLookup, tables: TokenTables): DesignNode {
  if (!holdsBindings(node)) return node;
  const values = valuesInMode(node.mode, around, tables);
  const value = node.bind?.text && values(node.bind.text);
  const text = value && tokenKind(value) === "string" ? truncateText(unquoteToken(value)) : node.text;
  const isVisible = parseBooleanToken(node.bind?.visible && values(node.bind.visible));
  return withFields(
    mapChildren(node, (child) => applyVariableBindings(child, values, tables)),
    {
      // As long as the text is the same, its words keep their formatting.
      ...(text !== node.text && { text, spans: undefined }),
      ...(isVisible !== undefined && { hidden: !isVisible || undefined }),
    },
  );
}

const holdsBindingsByNode = new WeakMap<DesignNode, boolean>();

function holdsBindings(node: DesignNode): boolean {
  if (node.bind || !node.children) return Boolean(node.bind);
  const holds = holdsBindingsByNode.get(node) ?? node.children.some(holdsBindings);
  holdsBindingsByNode.set(node, holds);
  return holds;
}
