/*
 * The main components that exported instances use, while the parameters that these instances need are collected. There
 * are three kinds of parameters:
 * - A variant property, such as "size", selects a variant.
 * - Any other property of the main component affects all layers with the name that it states, in every variant.
 * - If an instance changes a value that no property covers, this value is exposed as a parameter of its own. It affects
 *   one layer, identified by its key.
 */
import type { DesignComponentProperty, DesignNode } from "@shared/design/types";
import { filterStyle, INSTANCE_OWN_STYLES } from "../../model/components/instance-styles";
import { ownValue, variantProperties, variantsOf } from "../../model/components/variants";
import { withFields } from "../../model/layer-tree";
import { holdsAbsoluteLayers } from "../../model/layout/placement";
import type { Parameter } from "../code-layer";
import { isNestedInstance, isRoot, type KeyedLayer, keyedChildren, keyedRoot, type LayerKey } from "./layer-keys";

export interface ComponentDraft {
  readonly ref: string;
  readonly name: string;
  readonly main: DesignNode;
  /** The variants, or only the main component itself if it has none. */
  readonly variants: readonly DraftVariant[];
  readonly properties: readonly DesignComponentProperty[];
  /** The parameters for changes by instances that no property of the component covers. */
  readonly exposed: Map<string, Target>;
  /** The texts that have several lines in at least one instance. */
  readonly multiline: Set<LayerKey>;
}

export interface DraftVariant {
  /** The root layer, prepared for the export. */
  readonly root: DesignNode;
  /** The values of all variant properties, in the same order for each variant. */
  readonly values: ReadonlyMap<string, string>;
}

/** The effect of a parameter on one layer. */
export interface Target {
  /** The parameter's id, which is the same for every layer that the parameter affects. */
  readonly id: string;
  readonly kind: Parameter["kind"];
  /** The name from which the parameter's identifier is created. */
  readonly label: string;
  /** The style property that the parameter sets, if it is a colour or size. */
  readonly property?: string;
}

const SIZE = new Set(["width", "height", "min-width", "min-height", "max-width", "max-height"]);
const PROPERTY_KINDS = { boolean: "show", text: "text", instance: "slot" } as const;

export function draftComponent(
  { ref, name, main }: Pick<ComponentDraft, "ref" | "name" | "main">,
  prepare: (layer: DesignNode) => DesignNode,
): ComponentDraft {
  const nodes = variantsOf(main);
  const names = variantProperties(main).map((property) => property.name);
  const variants = (nodes.length > 0 ? nodes : [main]).map((node) => ({
    root: prepare(withoutPlacement(node)),
    values: new Map(names.map((property) => [property, ownValue(node.variant, property) ?? ""])),
  }));
  const properties = main.properties ?? [];
  return {
    ref,
    name,
    main,
    variants,
    properties: properties.filter((property) => variants.every(({ root }) => hasUniformValue(root, property))),
    exposed: new Map(),
    multiline: new Set(),
  };
}

/** Returns a variant's root layer without the properties that each instance sets itself. */
function withoutPlacement(variant: DesignNode): DesignNode {
  const style = filterStyle(variant.style, (property) => SIZE.has(property) || !INSTANCE_OWN_STYLES.has(property));
  return withFields(variant, {
    style: holdsAbsoluteLayers(variant) ? { ...style, position: "relative" } : style,
    ...{ link: undefined, href: undefined, shader: undefined, mode: undefined, hidden: undefined, mask: undefined },
  });
}

/** Whether all layers that a property controls have the same value, so that a single parameter can replace it. */
export function hasUniformValue(root: DesignNode, property: DesignComponentProperty): boolean {
  if (property.type === "instance") return true;
  const values = new Set<unknown>();
  for (const { layer } of keyedLayers(keyedRoot(root))) {
    if (layer.name !== property.layer) continue;
    if (property.type === "boolean") values.add(!layer.hidden);
    else if (isPlainText(layer)) values.add(layer.text);
  }
  return values.size <= 1;
}

/** Returns the layer and those below it, depth first. Layers inside nested instances are left out. */
function keyedLayers(keyed: KeyedLayer): KeyedLayer[] {
  return [keyed, ...(isNestedInstance(keyed) ? [] : keyedChildren(keyed).flatMap(keyedLayers))];
}

/**
 * Returns the parameters that affect a layer of a variant. For a layer that a slot replaces, these are only the slot
 * and the layer's visibility.
 */
export function targetsOf(draft: ComponentDraft, keyed: KeyedLayer): readonly Target[] {
  const { layer, key } = keyed;
  function findTarget(kind: Target["kind"], type?: DesignComponentProperty["type"]): Target | undefined {
    const property = draft.properties.findLast((one) => one.type === type && one.layer === layer.name);
    return property && !isRoot(keyed) ? propertyTarget(property) : draft.exposed.get(exposedId(kind, key));
  }
  const show = findTarget("show", "boolean");
  const slot = findTarget("slot", layer.instanceOf ? "instance" : undefined);
  const otherTargets = () => [
    isPlainText(layer) ? findTarget("text", "text") : undefined,
    findTarget("src"),
    findTarget("style"),
    ...Object.keys(layer.style).map((property) => draft.exposed.get(exposedId("value", key, property))),
  ];
  return [show, ...(slot ? [slot] : otherTargets())].filter((target) => target !== undefined);
}

/**
 * Whether the component's parameters can affect layers inside this one. They cannot if a slot replaces the layer, or if
 * it is an instance, which has parameters of its own.
 */
export function hasTargetsInside(draft: ComponentDraft, keyed: KeyedLayer): boolean {
  return !isNestedInstance(keyed) && !targetsOf(draft, keyed).some(({ kind }) => kind === "slot");
}

/** Adds a parameter for a change by an instance that no property covers. */
export function exposeValue(draft: ComponentDraft, keyed: KeyedLayer, kind: Target["kind"], property?: string): void {
  const id = exposedId(property ? "value" : kind, keyed.key, property);
  draft.exposed.set(id, { id, kind, label: exposedLabel(keyed, kind, property), ...(property && { property }) });
}

/** Returns the parameters in the order of the component's parameter list, without the variant properties. */
export function orderedTargets(draft: ComponentDraft): readonly Target[] {
  return [...draft.properties.map(propertyTarget), ...draft.exposed.values()];
}

/** Returns the id of the parameter for a variant property. */
export function variantPropertyId(name: string): string {
  return `variant ${name}`;
}

/** Returns the id of the parameter for any other property of the main component. */
export function propertyId(name: string): string {
  return `property ${name}`;
}

function propertyTarget({ name, type }: DesignComponentProperty): Target {
  return { id: propertyId(name), kind: PROPERTY_KINDS[type], label: name };
}

function exposedId(kind: string, key: LayerKey, property = ""): string {
  return `${kind} ${property} ${key}`;
}

function exposedLabel(keyed: KeyedLayer, kind: Target["kind"], property?: string): string {
  const name = isRoot(keyed) ? "root" : keyed.layer.name;
  if (property) {
    const label = property === "background-color" ? "background" : property;
    return name === "root" ? label : `${name} ${label}`;
  }
  if (kind === "slot") return name;
  return kind === "show" ? `show ${name}` : `${name} ${kind}`;
}

/** Whether a layer's text has no formatting. Formatted text cannot be passed as a parameter. */
function isPlainText(layer: DesignNode): boolean {
  return layer.type === "text" && !layer.spans;
}
