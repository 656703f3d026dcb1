/* Changes design tokens, and the text and colour styles, which consist of tokens. */
import { TEXT_STYLE_PROPS } from "@shared/design/text-styles";
import { setTokenValue, withUnitOf } from "@shared/design/tokens/token-edits";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import { measureTextLook } from "../canvas/measure";
import { referencedTokens } from "../export/used-tokens";
import { withTokens, withTree } from "../model/document/snapshot";
import { descendantsOf, nodesOnPath, setNodeStyle } from "../model/layer-tree";
import { type DesignSession, type SelectedLayers, selectedBoard, selectedLayers, selectedTree } from "../model/session";
import { setStyleEntries } from "../model/style-patch";
import { type ValueLookup, valuesInMode } from "../model/tokens/bindings";
import { freeColorToken, renamedColorToken } from "../model/tokens/color-styles";
import { referenceTo, varNameOf } from "../model/tokens/references";
import { deleteTokens, renameTokens, restyleDesign } from "../model/tokens/style-edits";
import {
  applyTextStylePatch,
  detachedTextStyle,
  freeStyleSlug,
  layerTextStyleValues,
  textStyleOfLayer,
  textStyleToken,
} from "../model/tokens/text-styles";
import { type TokenLookup, tokenTables, tokenValues } from "../model/tokens/token-modes";
import { quoteToken } from "../model/tokens/variables";
import { commitBoard } from "./commit";

const NEW_TEXT_STYLE = { "font-size": "16px", "font-weight": "400", "line-height": "1.5" };

export function updateTokens({ document }: DesignSession, update: (tokens: string) => string, key?: string): void {
  document.commit((snapshot) => withTokens(snapshot, update(snapshot.tokens)), key);
}

/** Sets a token in one mode; null removes it. If it is removed from the default mode, the layers keep its value. */
export function setToken(session: DesignSession, name: string, value: string | null, mode = ""): void {
  if (value === null && mode === "") {
    session.document.commit((snapshot) => deleteTokens(snapshot, [name]));
    return;
  }
  const former = tokenValues(getTokens(session), mode).get(name);
  const text = value && (isShownAsText(session, name) ? quoteToken(value) : withUnitOf(former, value));
  updateTokens(session, (tokens) => setTokenValue(tokens, mode, name, text), `token:${mode && `${mode}:`}${name}`);
}

/**
 * Adds a token, or replaces it in one mode. A new token also gets the value in the default mode, because the panel
 * offers only the variables of that mode, and boards in other modes would have no value.
 */
export function addToken(session: DesignSession, name: string, value: string, mode: string): void {
  if (!mode || tokenValues(getTokens(session)).has(name)) setToken(session, name, value, mode);
  else updateTokens(session, (tokens) => setTokenValue(setTokenValue(tokens, "", name, value), mode, name, value));
}

/**
 * Adds "px" to a variable's values without a unit, because browsers ignore a size or gap without one. Does nothing if a
 * layer already uses the variable, because its opacity or line height may need the plain number.
 */
export function makeLength(session: DesignSession, name: string): void {
  const tables = tokenTables(getTokens(session)).byMode;
  const trees = [...(session.document.get().snapshot?.artboards.values() ?? [])].filter((tree) => tree !== null);
  if (referencedTokens(trees, [...tables.values()]).has(name)) return;
  updateTokens(session, (tokens) =>
    [...tables].reduce((text, [mode, values]) => {
      const value = values.get(name);
      return value ? setTokenValue(text, mode, name, withUnitOf("0px", value)) : text;
    }, tokens),
  );
}

function isShownAsText({ document }: DesignSession, name: string): boolean {
  const trees = document.get().snapshot?.artboards.values() ?? [];
  return [...trees].some((tree) => tree && descendantsOf(tree).some(({ bind }) => bind?.text === name));
}

/** Creates a text style from the first selected layer, and applies it to every selected layer. */
export function createTextStyle(session: DesignSession, name: string): void {
  const selected = selectedLayers(session);
  const [first] = selected?.layers ?? [];
  if (!selected || !first) return;
  // A text without a size of its own has that of its frame.
  const size = measureTextLook(selected.board, first.id)?.layer["font-size"];
  const style = size ? { "font-size": size, ...first.style } : first.style;
  session.document.commit((snapshot) => {
    const slug = freeStyleSlug(snapshot.tokens, name);
    const tokens = withTextStyle(snapshot.tokens, slug, layerTextStyleValues(style, tokensOfSelection(session)));
    const tree = followTextStyle(selected, tokens, slug);
    return withTree(withTokens(snapshot, tokens), selected.board, tree);
  });
}

/** Applies a text style to every selected layer. */
export function applyTextStyle(session: DesignSession, slug: string): void {
  const selected = selectedLayers(session);
  if (selected) commitBoard(session, selected.board, () => followTextStyle(selected, getTokens(session), slug));
}

/** Replaces the text styles of all selected layers with their values. */
export function detachTextStyles(session: DesignSession): void {
  const selected = selectedLayers(session);
  if (!selected) return;
  const detach = (tree: DesignNode, { id, style }: DesignNode) =>
    setNodeStyle(tree, id, detachedTextStyle(style, tokensOfSelection(session, id)));
  commitBoard(session, selected.board, (tree) => selected.layers.reduce(detach, tree));
}

function followTextStyle({ tree, layers }: SelectedLayers, tokens: string, slug: string): DesignNode {
  return layers.reduce(
    (styled, { id, style }) => setNodeStyle(styled, id, applyTextStylePatch(style, tokens, slug)),
    tree,
  );
}

/** Adds a text style with default values and returns its slug. */
export function addTextStyle(session: DesignSession): string {
  const slug = freeStyleSlug(getTokens(session), "Text");
  updateTokens(session, (tokens) => withTextStyle(tokens, slug, NEW_TEXT_STYLE));
  return slug;
}

function withTextStyle(tokens: string, slug: string, values: DesignStyle): string {
  return Object.entries(values).reduce(
    (text, [property, value]) => setTokenValue(text, "", textStyleToken(slug, property), value),
    tokens,
  );
}

/**
 * Changes one property of a text style. If this adds the property to the style or removes it, it is also added to or
 * removed from the layers that use the style.
 */
export function setTextStyle(session: DesignSession, slug: string, property: string, value: string | null, mode = "") {
  const token = textStyleToken(slug, property);
  function updateFollower(style: DesignStyle): DesignStyle {
    const refersToToken = varNameOf(style[property]) === token;
    if (value === null) return refersToToken ? setStyleEntries(style, { [property]: null }) : style;
    return textStyleOfLayer(style) === slug && !refersToToken ? { ...style, [property]: referenceTo(token) } : style;
  }
  session.document.commit((snapshot) => {
    const hadDefault = tokenValues(snapshot.tokens).has(token);
    // Layers refer only to properties that the style has in the default mode.
    const withDefault =
      mode && value !== null && !hadDefault ? setTokenValue(snapshot.tokens, "", token, "inherit") : snapshot.tokens;
    const tokens = setTokenValue(withDefault, mode, token, value);
    const keepsProperties = tokenValues(tokens).has(token) === hadDefault;
    return keepsProperties ? withTokens(snapshot, tokens) : restyleDesign(snapshot, tokens, updateFollower);
  }, `text-style:${slug}:${property}:${mode}`);
}

/** Returns the style's new slug. */
export function renameTextStyle(session: DesignSession, slug: string, name: string): string {
  const renamed = freeStyleSlug(getTokens(session), name, slug);
  const names = TEXT_STYLE_PROPS.map((prop) => [textStyleToken(slug, prop), textStyleToken(renamed, prop)] as const);
  session.document.commit((snapshot) => renameTokens(snapshot, names));
  return renamed;
}

export function deleteTextStyle({ document }: DesignSession, slug: string): void {
  const names = TEXT_STYLE_PROPS.map((property) => textStyleToken(slug, property));
  document.commit((snapshot) => deleteTokens(snapshot, names));
}

/** Creates a colour style and returns the `var()` reference to it. */
export function createColorStyle(session: DesignSession, name: string, value: string): string {
  const token = freeColorToken(getTokens(session), name);
  updateTokens(session, (tokens) => setTokenValue(tokens, "", token, value));
  return referenceTo(token);
}

export function setColorStyle(session: DesignSession, token: string, value: string | null, mode = ""): void {
  updateTokens(session, (tokens) => setTokenValue(tokens, mode, token, value), `color-style:${token}:${mode}`);
}

/** Returns the style's new token. */
export function renameColorStyle(session: DesignSession, token: string, name: string): string {
  const renamed = renamedColorToken(getTokens(session), token, name);
  session.document.commit((snapshot) => renameTokens(snapshot, [[token, renamed]]));
  return renamed;
}

export function deleteColorStyle({ document }: DesignSession, token: string): void {
  document.commit((snapshot) => deleteTokens(snapshot, [token]));
}

/**
 * Returns the values of the tokens on a selected layer, or else on the first one. They depend on the modes of its board
 * and of the frames around it.
 */
export function tokensOfSelection(
  session: DesignSession,
  layerId = session.editor.get().selection?.nodes[0],
): TokenLookup {
  const tree = selectedTree(session);
  const layers = tree ? nodesOnPath(tree, layerId ?? tree.id) : [];
  const tables = tokenTables(getTokens(session));
  const get = [selectedBoard(session), ...layers].reduce<ValueLookup>(
    (values, place) => valuesInMode(place?.mode, values, tables),
    (name) => tables.defaults.get(name),
  );
  return { get };
}

function getTokens({ document }: DesignSession): string {
  return document.get().snapshot?.tokens ?? "";
}
