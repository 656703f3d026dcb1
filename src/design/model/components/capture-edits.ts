/*
 * Converts edits of layers inside an instance to props and overrides of the instance. `refreshInstances` then rebuilds
 * the instance from these. For example, a main component has the label "Buy", and the user types "Pay" in an instance:
 * - If the main component has a text property for the label, the instance's prop is set to "Pay".
 * - Otherwise, the label gets the override { text: "Pay" }.
 * - If the user types "Buy" again, the override is removed.
 *
 * A changed value is only an edit if rebuilding the instance would not produce the same value. It would, for example,
 * after a text style was renamed in both the main component and its instances.
 */
import { normalizeProps } from "@shared/design/component-fields";
import type { DesignNode, DesignOverride, DesignProps } from "@shared/design/types";
import { undefinedIfEmpty } from "@shared/design/values";
import { isDeepEqual } from "@shared/values/deep-equal";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { type BoardTrees, mapTrees } from "../document/snapshot";
import { collectIds, descendantsOf, findNode, mapChildren, nodesOnPath, uniqueNodeId, withFields } from "../layer-tree";
import { componentIndex, parseComponentRef } from "./component-graph";
import { copyId, copyLayer, keyOfCopy } from "./copy-ids";
import { findCounterpart, keyInVariant, swappedCounterpart } from "./counterparts";
import { withoutOverridesOfProps, withPropsAsOverrides } from "./edit-instance";
import { INSTANCE_OWN_STYLES, TRACKED_OVERRIDE_STYLES } from "./instance-styles";
import {
  getOverride,
  mapOverrideKeys,
  OVERRIDE_FIELDS,
  patchOverride,
  propertyEffects,
  setOverride,
  UNSET,
} from "./overrides";
import { canControl, controlsLayer, type PropertyType } from "./property-layers";
import { createRefresher } from "./refresh-instances";
import { type MainLookup, resolveInstance, resolveWithKeys } from "./resolve-instance";
import { chosenVariant, ownValue, propertyNames } from "./variants";

const TRACKED_ROOT_STYLES = TRACKED_OVERRIDE_STYLES.filter((property) => !INSTANCE_OWN_STYLES.has(property));

/**
 * Stores edits of the layers inside instances as overrides of the instances. Pass `isReload` if other programs made the
 * edits.
 */
export function captureInstanceEdits(previous: BoardTrees, next: BoardTrees, isReload = false): BoardTrees {
  let lookup: MainLookup | undefined;
  function captureLayerEdits(previousTree: DesignNode, node: DesignNode): DesignNode {
    if (componentIndex(node).refs.size === 0) return node;
    const before = findNode(previousTree, node.id);
    if (before === node) return node;
    if (!node.instanceOf) return mapChildren(node, (child) => captureLayerEdits(previousTree, child));
    if (before?.instanceOf !== node.instanceOf) return node;
    lookup ??= createRefresher(next, previous).lookup;
    return instanceEditsToOverrides(lookup(node.instanceOf), before, node, lookup, isReload);
  }
  return mapTrees(next, (tree, boardId) => {
    const before = previous.get(boardId);
    return before && before !== tree ? captureLayerEdits(before, tree) : tree;
  });
}

/** The versions of one layer that are compared to find an edit. */
interface LayerEdit {
  /** The main component of the instance; undefined if it is missing. */
  readonly main: DesignNode | undefined;
  readonly key: string;
  readonly before: DesignNode;
  readonly after: DesignNode;
  /** The layer as `refreshInstances` would build it from the overrides recorded so far. */
  readonly expected: DesignNode | undefined;
  /** The layer as it would be without the override of the instance that is being captured. */
  readonly source: DesignNode | undefined;
}

/**
 * Records the edits of an instance as props and overrides. This also happens while the main component is missing, so
 * that the edits are still there if it is restored.
 */
function instanceEditsToOverrides(
  main: DesignNode | undefined,
  previous: DesignNode,
  next: DesignNode,
  lookup: MainLookup,
  isReload = false,
): DesignNode {
  const variant = main && chosenVariant(main, next.props);
  // `resolveWithKeys` would reuse the instance's current layers for deleted components. These layers contain the edits,
  // so the comparison below would find no difference.
  const withoutLayers = { ...next, children: [] };
  const resolved = main && resolveWithKeys(main, withoutLayers, lookup);
  const keyOfLayer = (id: string) => keyOfCopy(next.id, id, () => (resolved ? collectIds(resolved) : []));
  // Clear the root's id. Layers are looked up by key in this tree, and a key may be equal to the instance's id.
  const expectedTree = resolved && { ...resolved, id: "" };

  /**
   * Returns the layer as it would be without its override. Usually, this is the layer in the main component. Inside a
   * nested instance that has another component or other props than in the main component, it is the layer that these
   * produce.
   */
  function findSource(id: string, key: string): DesignNode | undefined {
    const source = variant && findNode(variant, key);
    const isAsInMain = (layer: DesignNode) => {
      const known = variant && findNode(variant, keyOfLayer(layer.id) ?? "");
      return known?.instanceOf === layer.instanceOf && isShallowEqual(known?.props, layer.props);
    };
    if (!main || !source || nodesOnPath(next, id).slice(1, -1).every(isAsInMain)) return source;
    return findNode({ ...resolveWithKeys(main, setOverride(withoutLayers, key, {}), lookup), id: "" }, key);
  }

  /** Adds the edits of a layer, and of those inside it, to the instance. */
  function recordEdits(instance: DesignNode, after: DesignNode): DesignNode {
    const before = findNode(previous, after.id);
    if (before === after) return instance;
    const children = after.children ?? [];
    const key = keyOfLayer(after.id);
    if (!before || !key) return children.reduce(recordEdits, instance);

    // The layer was a nested instance, which the user has detached in this edit or an earlier one.
    if (!after.instanceOf && (before.instanceOf || getOverride(instance, key)?.detached)) {
      const taken = new Set(descendantsOf(next).flatMap(({ id }) => keyOfLayer(id) ?? []));
      const detached = copyLayer(
        withNestedEdits(before, after, lookup),
        (id) => keyOfLayer(id) ?? newKey(`${key}-${id}`, taken),
      );
      return recordDetached(instance, key, detached);
    }
    const expected = expectedTree && findNode(expectedTree, key);
    const edit = { main, key, before, after, expected, source: findSource(after.id, key) };
    if (isRetargeted(edit)) return recordRetargeted(instance, edit, lookup);
    // Ignore the change if the paths are different: an instance stores no paths, and the new size would distort the old
    // ones.
    if (!isDeepEqual(before.paths, after.paths)) return instance;
    return children.reduce(recordEdits, recordStyles(recordContent(instance, edit), edit, TRACKED_OVERRIDE_STYLES));
  }

  const instance = (next.children ?? []).reduce(recordEdits, next);
  if (!variant) return instance;
  const rootEdit = { main, key: variant.id, before: previous, after: next, expected: resolved, source: variant };
  // An agent that rewrites a board may leave out the look and the layers of an instance, which come from the main
  // component. It has not removed them.
  const isShortened = !next.children?.length && (isReload || previous.children?.length);
  const tracked = isShortened ? TRACKED_ROOT_STYLES.filter((property) => next.style[property]) : TRACKED_ROOT_STYLES;
  return recordStyles(instance, rootEdit, tracked);
}

function isEdited({ before, after, expected }: LayerEdit, read: (layer: DesignNode) => unknown): boolean {
  const isDifferent = (other: DesignNode) => !isShallowEqual(read(other), read(after));
  return isDifferent(before) && (!expected || isDifferent(expected));
}

/**
 * Stores edits of instances inside detached layers as overrides of these instances. An instance that was given another
 * component or variant is rebuilt here, because `refreshInstances` does not change detached layers.
 */
function withNestedEdits(before: DesignNode, layer: DesignNode, lookup: MainLookup): DesignNode {
  if (!layer.instanceOf) return mapChildren(layer, (child) => withNestedEdits(before, child, lookup));
  const former = findNode(before, layer.id);
  const main = lookup(layer.instanceOf);
  if (!main || !former || former === layer) return layer;
  const fields = ({ instanceOf, props, overrides }: DesignNode) => [instanceOf, props, overrides];
  return isDeepEqual(fields(former), fields(layer))
    ? instanceEditsToOverrides(main, former, layer, lookup)
    : resolveInstance(main, layer, lookup);
}

/** Returns a key for a layer that was added to a detached instance. */
function newKey(name: string, taken: Set<string>): string {
  const key = uniqueNodeId(name, taken);
  taken.add(key);
  return key;
}

/** Stores all layers of a detached nested instance, instead of overrides for them. */
function recordDetached(instance: DesignNode, key: string, detached: DesignNode): DesignNode {
  const cleared = [...collectIds(detached)].reduce((next, layerKey) => setOverride(next, layerKey, {}), instance);
  return setOverride(cleared, key, { detached });
}

/** Whether a nested instance got another component or other props. */
function isRetargeted(edit: LayerEdit): boolean {
  if (!edit.before.instanceOf || !edit.after.instanceOf) return false;
  return isEdited(edit, (layer) => layer.instanceOf) || isEdited(edit, (layer) => layer.props);
}

/**
 * Records the new component and props of a nested instance. For example, a button contains the instance "icon" of a
 * star, and the user has changed the text of the layer "glyph" in it. The button's overrides are:
 *
 *   { "icon-glyph": { text: "Mine" } }
 *
 * The user then swaps the star for a heart, in which the layer with the same name has the id "shape". The new text is
 * transferred to it:
 *
 *   { icon: { swap: "kit/heart" }, "icon-shape": { text: "Mine" } }
 */
function recordRetargeted(instance: DesignNode, edit: LayerEdit, lookup: MainLookup): DesignNode {
  const { key, before, after, source } = edit;
  const ref = after.instanceOf ?? "";
  const isSourceRef = ref === source?.instanceOf && valuesFromProps(instance, edit).swap === undefined;
  let next = patchOverride(instance, key, { props: propsToKeep(after, source) });
  if (ref !== before.instanceOf) {
    next = recordValue(next, edit, "instance", ref, { swap: isSourceRef ? undefined : ref });
  }
  const nestedMain = lookup(ref);
  if (!nestedMain) return next;
  const formerMain = lookup(before.instanceOf ?? "");
  const formerVariant = formerMain && chosenVariant(formerMain, before.props);
  const kept =
    ref === before.instanceOf ? next : withPropsAsOverrides(next, before, formerMain, propertyNames(nestedMain), key);
  const transferred = transferOverrides(kept, edit, formerVariant, nestedMain);
  const changed = Object.keys(after.props ?? {}).filter(
    (name) => ownValue(before.props, name) !== ownValue(after.props, name),
  );
  return withoutOverridesOfProps(transferred, nestedMain, after.props, changed, (id) => copyId(key, id));
}

/**
 * Returns the props to store in the override of a nested instance. If it still shows the component of `source`, these
 * are only the props that differ, so that it follows later changes of the others.
 */
function propsToKeep({ instanceOf, props }: DesignNode, source: DesignNode | undefined): DesignProps | undefined {
  if (isShallowEqual(props, source?.props)) return undefined;
  if (instanceOf !== source?.instanceOf) return props;
  const differing = Object.entries(props ?? {}).filter(([name, value]) => value !== ownValue(source?.props, name));
  return undefinedIfEmpty(Object.fromEntries(differing));
}

/**
 * Transfers the overrides of layers inside a nested instance to the variant of `main` that the instance shows now. If
 * an override has no corresponding layer there, it usually keeps its key, and applies again when the instance shows its
 * former variant or component. It is dropped if the new component is on another board, where other layers may have the
 * same ids.
 */
function transferOverrides(
  instance: DesignNode,
  { key, before, after }: LayerEdit,
  formerVariant: DesignNode | undefined,
  main: DesignNode,
): DesignNode {
  const variant = chosenVariant(main, after.props);
  const isSameMain = before.instanceOf === after.instanceOf;
  const [board, formerBoard] = [after, before].map((layer) => parseComponentRef(layer.instanceOf ?? "").boardId);
  const isSameBoard = board === formerBoard;
  const formerIds = collectIds(before);

  function newKey(layerKey: string): string | undefined {
    const id = copyId(instance.id, layerKey);
    const innerKey = layerKey.startsWith(`${key}-`) ? layerKey.slice(key.length + 1) : undefined;
    const known = isSameMain && innerKey ? keyInVariant(main, innerKey, variant) : undefined;
    if (known) return copyId(key, known);
    if (layerKey === key || !formerIds.has(id)) return layerKey;
    const swapped = formerVariant && swappedCounterpart(formerVariant, id.slice(before.id.length + 1), variant);
    const counterpart = swapped ?? findCounterpart(before, id, variant)?.id;
    if (counterpart) return copyId(key, counterpart);
    return isSameBoard ? layerKey : undefined;
  }
  return withFields(instance, { overrides: mapOverrideKeys(instance.overrides, newKey) });
}

function recordContent(instance: DesignNode, edit: LayerEdit): DesignNode {
  const { key, after, source } = edit;
  const fromProps = valuesFromProps(instance, edit);
  let next = instance;
  // The text of a layer that is still bound comes from its variable: a direct edit would have removed the binding.
  if (after.type === "text" && !after.bind?.text && isEdited(edit, ({ text, bind }) => (bind?.text ? null : text))) {
    const isSourceText = after.text === source?.text && !source?.bind?.text && fromProps.text === undefined;
    next = recordValue(next, edit, "text", after.text ?? "", { text: isSourceText ? undefined : after.text });
  }
  if (!after.bind?.visible && isEdited(edit, ({ hidden, bind }) => (bind?.visible ? null : hidden))) {
    const isSourceState =
      source && after.hidden === source.hidden && !source.bind?.visible && fromProps.hidden === undefined;
    const hidden = isSourceState ? undefined : Boolean(after.hidden);
    next = recordValue(next, edit, "boolean", !after.hidden, { hidden });
  }
  if (isEdited(edit, ({ src }) => src)) {
    next = patchOverride(next, key, { src: after.src === source?.src ? undefined : after.src });
  }
  return next;
}

function recordStyles(instance: DesignNode, edit: LayerEdit, tracked: readonly string[]): DesignNode {
  const { key, after, source } = edit;
  const edited = tracked.filter((property) => isEdited(edit, ({ style }) => style[property]));
  if (edited.length === 0) return instance;
  const style: Record<string, string> = { ...getOverride(instance, key)?.style };
  for (const property of edited) {
    if (source && after.style[property] === source.style[property]) delete style[property];
    else style[property] = after.style[property] ?? UNSET;
  }
  return patchOverride(instance, key, { style });
}

/**
 * Records a value as the prop that controls only this layer. If there is none, or if the prop cannot have the value,
 * such as an empty text, the override is set instead.
 */
function recordValue(
  instance: DesignNode,
  edit: LayerEdit,
  type: PropertyType,
  value: DesignProps[string],
  override: DesignOverride,
): DesignNode {
  const property = propertyOf(instance, edit, type);
  const props = property && { ...instance.props, [property.name]: value };
  const isValid = props && isShallowEqual(normalizeProps(props), props);
  if (!isValid) return patchOverride(instance, edit.key, override);
  return patchOverride({ ...instance, props }, edit.key, { [OVERRIDE_FIELDS[type]]: undefined });
}

/** Returns the values that the instance's props give the edited layer. */
function valuesFromProps(instance: DesignNode, { main, key, source, before }: LayerEdit) {
  return main ? propertyEffects(main, instance, { id: key, name: (source ?? before).name }) : {};
}

function propertyOf(instance: DesignNode, { main, key, source, before }: LayerEdit, wanted: PropertyType) {
  // Without a source, the layer is inside a component that was swapped in. A property that is found by the layer's name
  // could control the swapped instance instead.
  if (!main || (wanted === "instance" && !source)) return undefined;
  const edited = { id: key, name: (source ?? before).name };
  const property = main.properties?.findLast((known) => known.type === wanted && controlsLayer(main, known, edited));
  if (!property) return undefined;
  const isOther = (layer: DesignNode) =>
    layer.id !== key && controlsLayer(main, property, layer) && canControl(layer, wanted);
  return descendantsOf(chosenVariant(main, instance.props)).some(isOther) ? undefined : property;
}
