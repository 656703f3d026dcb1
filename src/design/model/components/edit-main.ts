/*
 * Edits the variants and properties of a main component. Each function returns its input unchanged if the edit is not
 * allowed.
 */
import { MAX_PREFERRED, MAX_VARIANT_VALUE } from "@shared/design/component-fields";
import { MAX_PROPS } from "@shared/design/limits";
import type { DesignComponentProperty, DesignNode } from "@shared/design/types";
import { normalizeName, omitUndefined, undefinedIfEmpty } from "@shared/design/values";
import { duplicateNodes } from "../duplicate";
import { cloneWithFreshIds, descendantsOf, mapChildren, nodesOnPath, uniqueNodeId, withFields } from "../layer-tree";
import { firstFreeName } from "../tokens/style-names";
import { findCounterpart } from "./counterparts";
import { filterStyle, SET_PLACEMENT_STYLES } from "./instance-styles";
import { canControl, ownLayers, type PropertyType } from "./property-layers";
import { chosenVariant, ownValue, propertyNames, variantProperties, variantsOf } from "./variants";

type VariantRecord = Readonly<Record<string, string>>;

const MAX_PROPERTY_NAME = 40;
/** The length of a layer's name that leaves space for a number within the format's 120 characters. */
const MAX_NAME_STEM = 115;
const DEFAULT_PROPERTY_NAMES = { text: "Text", instance: "Instance", boolean: "Show" };
const COMPONENT_SET_STYLE = {
  display: "flex",
  "align-items": "flex-start",
  gap: "16px",
  padding: "16px",
  width: "max-content",
  border: "1px dashed #9747ff",
  "border-radius": "8px",
};

/** Adds a variant. The ids of its layers are added to `taken`. */
export function addVariant(main: DesignNode, taken: Set<string>): DesignNode {
  const last = variantsOf(main).at(-1);
  const [property] = variantProperties(main);
  if (!last || !property) return toComponentSet(main, taken);
  const value = firstFreeName("New", (option) => property.options.includes(option), " ");
  const copy = (layer: DesignNode) => toVariant(layer, { ...last.variant, [property.name]: value });
  return duplicateNodes(main, [last.id], { taken, copy }).tree;
}

function toComponentSet(main: DesignNode, taken: Set<string>): DesignNode {
  const id = uniqueNodeId(`${main.id}-default`, taken);
  taken.add(id);
  const style = filterStyle(main.style, (property) => !SET_PLACEMENT_STYLES.has(property));
  // The main component was the containing block of its absolute children. The variant takes over this role.
  const position = main.style.position ? { position: "relative" } : undefined;
  const content: DesignNode = {
    id,
    type: "frame",
    name: "",
    style: { ...style, ...position },
    children: main.children,
  };
  const name = freePropertyName(main, "Variant");
  const first = toVariant(withFields(content, { tag: main.tag }), { [name]: "Default" });
  return withFields(main, {
    tag: undefined,
    style: { ...filterStyle(main.style, (property) => SET_PLACEMENT_STYLES.has(property)), ...COMPONENT_SET_STYLE },
    children: [first, toVariant(cloneWithFreshIds(first, taken), { [name]: "Variant 2" })],
  });
}

function toVariant(node: DesignNode, variant: VariantRecord): DesignNode {
  return { ...node, variant, name: variantName(variant) };
}

function variantName(record: VariantRecord): string {
  const pairs = Object.entries(record).map(([name, value]) => `${name}=${value}`);
  return normalizeName(pairs.join(", "), "Variant").trim();
}

/** Changes the variant values. A generated layer name is updated to match them; a name given by the user is kept. */
function changeVariantValues(node: DesignNode, change: (record: VariantRecord) => VariantRecord): DesignNode {
  if (!node.variant) return node;
  const variant = change(node.variant);
  if (node.name === variantName(node.variant) && undefinedIfEmpty(variant)) return toVariant(node, variant);
  return withFields(node, { variant: undefinedIfEmpty(variant) });
}

function mapVariants(set: DesignNode, change: (record: VariantRecord) => VariantRecord): DesignNode {
  return mapChildren(set, (child) => changeVariantValues(child, change));
}

export function setVariantValue(variant: DesignNode, name: string, text: string): DesignNode {
  const value = text.trim().slice(0, MAX_VARIANT_VALUE);
  if (!value || value === ownValue(variant.variant, name)) return variant;
  return changeVariantValues(variant, (record) => ({ ...record, [name]: value }));
}

export function addVariantProperty(set: DesignNode): DesignNode {
  if (variantProperties(set).length >= MAX_PROPS) return set;
  const name = freePropertyName(set, "Property");
  return mapVariants(set, (record) => ({ ...record, [name]: "Default" }));
}

export function renameVariantProperty(set: DesignNode, from: string, text: string): DesignNode {
  const to = validPropertyName(set, text);
  if (!to) return set;
  return mapVariants(set, (record) =>
    Object.fromEntries(Object.entries(record).map(([name, value]) => [name === from ? to : name, value])),
  );
}

export function removeVariantProperty(set: DesignNode, removed: string): DesignNode {
  if (variantProperties(set).length < 2) return set;
  return mapVariants(set, (record) => Object.fromEntries(Object.entries(record).filter(([name]) => name !== removed)));
}

/** Returns the names of the layers that a new property of this type can control. */
export function propertyLayers(main: DesignNode, type: PropertyType): string[] {
  const layers = descendantsOf(chosenVariant(main)).filter((layer) => canControl(layer, type));
  return [...new Set(layers.map(({ name }) => name))];
}

export function addProperty(main: DesignNode, type: PropertyType, layer: string): DesignNode {
  const { properties = [] } = main;
  if (properties.length >= MAX_PROPS) return main;
  const name = freePropertyName(main, removeInvalidCharacters(layer) || DEFAULT_PROPERTY_NAMES[type]);
  const isControlled = properties.some((property) => property.layer === layer);
  return {
    ...(isControlled ? main : withDistinctTexts(main, layer)),
    properties: [...properties, { name, type, layer }],
  };
}

/**
 * Gives the text layers of this name different names by adding numbers, unless all of them have the same text. All
 * drawn texts have the same name at first, and a property would otherwise set the text of all of them. Corresponding
 * layers of the variants keep equal names.
 */
function withDistinctTexts(main: DesignNode, name: string): DesignNode {
  const variants = variantsOf(main);
  const isNamesake = (layer: DesignNode) => layer.type === "text" && layer.name === name;
  const wordsIn = (root: DesignNode) =>
    new Set([...ownLayers(root).values()].filter(isNamesake).map(({ text }) => text));
  if ((variants.length > 0 ? variants : [main]).every((root) => wordsIn(root).size <= 1)) return main;

  const taken = new Set(descendantsOf(main).map((layer) => layer.name));
  const first = chosenVariant(main);
  /** The new names by the ids of the texts in the first variant. */
  const names = new Map<string, string>();
  function numberTexts(root: DesignNode): DesignNode {
    function visit(layer: DesignNode): DesignNode {
      if (!isNamesake(layer)) return layer.instanceOf ? layer : mapChildren(layer, visit);
      const { id } = findCounterpart(root, layer.id, first) ?? layer;
      const numbered =
        names.get(id) ?? (names.size === 0 ? name : firstFreeName(name, (candidate) => taken.has(candidate), " "));
      taken.add(numbered);
      names.set(id, numbered);
      return { ...layer, name: numbered };
    }
    return mapChildren(root, visit);
  }
  return variants.length > 0
    ? mapChildren(main, (child) => (child.variant ? numberTexts(child) : child))
    : numberTexts(main);
}

export function renameProperty(main: DesignNode, from: string, text: string): DesignNode {
  const name = validPropertyName(main, text);
  return name ? changeProperty(main, from, (property) => [{ ...property, name }]) : main;
}

/**
 * Makes properties follow a layer that was renamed, because instances would otherwise lose what the properties have
 * set. The layers that a property controls in other variants get the new name too. Does nothing if the old or the new
 * name belongs to further layers of a variant.
 */
export function renamePropertyLayer(main: DesignNode, from: string, to: string): DesignNode {
  if (!main.properties?.some(({ layer }) => layer === from)) return main;
  const variants = variantsOf(main);
  const isUnique = (variants.length > 0 ? variants : [main]).every(
    (variant) => [...ownLayers(variant).values()].filter(({ name }) => name === from || name === to).length <= 1,
  );
  if (!isUnique) return main;
  const properties = main.properties.map((property) =>
    property.layer === from ? { ...property, layer: to } : property,
  );
  return { ...renameLayers(main, from, to), properties };
}

/**
 * Returns the name that a layer gets when it is renamed. A number is added if a property controls the layer and another
 * layer already has the new name. The property could otherwise not refer to the layer by its new name, and instances
 * would lose the values that they have set.
 */
export function nameForPropertyLayer(tree: DesignNode, id: string, to: string): string {
  const path = nodesOnPath(tree, id);
  const from = path.at(-1)?.name;
  const variants = path
    .filter(({ properties }) => properties?.some(({ layer }) => layer === from))
    .flatMap((main) => (variantsOf(main).length > 0 ? variantsOf(main) : [main]))
    .map((variant) => new Set([...ownLayers(variant).values()].map(({ name }) => name)));
  const isTaken = (name: string) => variants.some((names) => from !== undefined && names.has(from) && names.has(name));
  return freeLayerName(to, isTaken);
}

function freeLayerName(name: string, isTaken: (name: string) => boolean): string {
  return firstFreeName(isTaken(name) ? name.slice(0, MAX_NAME_STEM) : name, isTaken, " ");
}

/**
 * Returns a name for a new layer inside the frame `parentId`. A number is added if a property controls the layers of
 * that name. Otherwise, instances would show the property's value in the new layer too.
 */
export function newLayerName(tree: DesignNode, parentId: string, name: string): string {
  const properties = nodesOnPath(tree, parentId).flatMap((layer) => layer.properties ?? []);
  return freeLayerName(name, (candidate) => properties.some(({ layer }) => layer === candidate));
}

/**
 * Renames layers of a copy before it is inserted into the frame `parentId`. A number is added to each name that another
 * layer already has and that a property there controls. A copied variant keeps its names, because a property controls
 * the corresponding layers of all variants.
 */
export function withNewLayerNames(tree: DesignNode, parentId: string, copy: DesignNode): DesignNode {
  const path = nodesOnPath(tree, parentId);
  const root = path.findLast(({ variant, component }) => variant || component);
  if (!root || copy.variant || !path.some(({ properties }) => properties)) return copy;
  const names = new Set([...ownLayers(root).values()].map(({ name }) => name));
  function renameLayer(layer: DesignNode): DesignNode {
    const next = layer.instanceOf ? layer : mapChildren(layer, renameLayer);
    return names.has(layer.name) ? withFields(next, { name: newLayerName(tree, parentId, layer.name) }) : next;
  }
  return renameLayer(copy);
}

/** Renames the layers with a given name, except for those inside instances. */
function renameLayers(node: DesignNode, from: string, to: string): DesignNode {
  return mapChildren(node, (child) => {
    const layer = child.instanceOf ? child : renameLayers(child, from, to);
    return layer.name === from ? { ...layer, name: to } : layer;
  });
}

export function removeProperty(main: DesignNode, name: string): DesignNode {
  return changeProperty(main, name, () => []);
}

export function setPreferredComponents(main: DesignNode, name: string, refs: readonly string[]): DesignNode {
  const preferred = undefinedIfEmpty([...new Set(refs)].slice(0, MAX_PREFERRED));
  return changeProperty(main, name, (property) => [
    property.type === "instance" ? omitUndefined({ ...property, preferred }) : property,
  ]);
}

function changeProperty(
  main: DesignNode,
  name: string,
  change: (property: DesignComponentProperty) => DesignComponentProperty[],
): DesignNode {
  if (!main.properties?.some((property) => property.name === name)) return main;
  const properties = main.properties.flatMap((property) => (property.name === name ? change(property) : [property]));
  return withFields(main, { properties: undefinedIfEmpty(properties) });
}

/** Removes characters that the file format does not allow in a property's name. */
function removeInvalidCharacters(text: string): string {
  const allowed = text.replace(/[<>{}"\n]/g, "");
  return allowed.trim().slice(0, MAX_PROPERTY_NAME);
}

function validPropertyName(main: DesignNode, text: string): string | undefined {
  const name = removeInvalidCharacters(text);
  return name && !propertyNames(main).includes(name) ? name : undefined;
}

function freePropertyName(main: DesignNode, base: string): string {
  const taken = propertyNames(main);
  const stem = taken.includes(base) ? base.slice(0, MAX_PROPERTY_NAME - " 99".length) : base;
  return firstFreeName(stem, (name) => taken.includes(name), " ");
}
