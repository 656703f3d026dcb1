/*
 * Converts edits of layers inside an instance to props and overrides of the instance. The next refresh rebuilds the
 * instance from these. For example, a main component has the label "Buy", and the user types "Pay" in an instance:
 * - If the main component has a text property for the label, the instance's prop is set to "Pay".
 * - Otherwise, the label gets the override { text: "Pay" }.
 * - If the user types "Buy" again, the override is removed.
 *
 * A changed value is only an edit if the refresh would not produce the same value. It would, for example, after a text
 * style was renamed in both the main component and its instances.
 */
import { normalizeProps } from "@shared/design/component-fields";
import type { DesignNode, DesignProps } from "@shared/design/types";
import { undefinedIfEmpty } from "@shared/design/values";
import { isShallowEqual } from "@/lib/records/structural-sharing";
import { type BoardTrees, mapTrees } from "../document/snapshot";
import { collectIds, findNode, mapChildren, withFields } from "../layer-tree";
import { componentIndex } from "./component-graph";
import { copyId, copyLayer, keyOfCopy } from "./copy-ids";
import type { PropertyType } from "./edit-main";
import { INSTANCE_OWN_STYLES, TRACKED_OVERRIDE_STYLES } from "./instance-styles";
import { findCounterpart, getOverride, patchOverride, setOverride, UNSET } from "./overrides";
import { createRefresher } from "./refresh-instances";
import { type MainLookup, resolveWithKeys } from "./resolve-instance";
import { chosenVariant } from "./variants";

const TRACKED_ROOT_STYLES = TRACKED_OVERRIDE_STYLES.filter((property) => !INSTANCE_OWN_STYLES.has(property));

export function captureInstanceEdits(previous: BoardTrees, next: BoardTrees): BoardTrees {
  let lookup: MainLookup | undefined;
  function captureLayerEdits(previousTree: DesignNode, node: DesignNode): DesignNode {
    if (componentIndex(node).refs.size === 0) return node;
    const before = findNode(previousTree, node.id);
    if (before === node) return node;
    if (!node.instanceOf) return mapChildren(node, (child) => captureLayerEdits(previousTree, child));
    if (before?.instanceOf !== node.instanceOf) return node;
    lookup ??= createRefresher(next, previous).lookup;
    return instanceEditsToOverrides(lookup(node.instanceOf), before, node, lookup);
  }
  return mapTrees(next, (tree, boardId) => {
    const before = previous.get(boardId);
    return before && before !== tree ? captureLayerEdits(before, tree) : tree;
  });
}

/** The versions of one layer that are compared to find an edit. */
interface LayerEdit {
  readonly key: string;
  readonly before: DesignNode;
  readonly after: DesignNode;
  /** The layer as a refresh would build it from the overrides recorded so far. */
  readonly expected: DesignNode | undefined;
  /** The layer in the main component. */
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
) {
  const variant = main && chosenVariant(main, next.props);
  const resolved = main && resolveWithKeys(main, next, lookup);
  const keyOfLayer = (id: string) => keyOfCopy(next.id, id, () => (resolved ? collectIds(resolved) : []));
  // Clear the root's id. Layers are looked up by key in this tree, and a key may be equal to the instance's id.
  const expectedTree = resolved && { ...resolved, id: "" };
  let instance = next;

  function visit(after: DesignNode): void {
    const before = findNode(previous, after.id);
    const key = keyOfLayer(after.id);
    if (before === after) return;
    if (before && key) {
      const edit = {
        key,
        before,
        after,
        expected: expectedTree && findNode(expectedTree, key),
        source: variant && findNode(variant, key),
      };
      if (!after.instanceOf && (before.instanceOf || getOverride(instance, key)?.detached)) {
        instance = recordDetached(
          instance,
          key,
          copyLayer(after, (id) => keyOfLayer(id) ?? id),
        );
        return;
      }
      if (isRetargeted(edit)) {
        instance = recordNested(main, instance, edit, lookup);
        return;
      }
      instance = recordStyles(recordContent(main, instance, edit), edit, TRACKED_OVERRIDE_STYLES);
    }
    after.children?.forEach(visit);
  }

  next.children?.forEach(visit);
  if (!variant) return instance;
  const rootEdit = { key: variant.id, before: previous, after: next, expected: resolved, source: variant };
  return recordStyles(instance, rootEdit, TRACKED_ROOT_STYLES);
}

function isEdited({ before, after, expected }: LayerEdit, read: (layer: DesignNode) => unknown): boolean {
  const isDifferent = (other: DesignNode) => !isShallowEqual(read(other), read(after));
  return isDifferent(before) && (!expected || isDifferent(expected));
}

function isRetargeted(edit: LayerEdit): boolean {
  if (!edit.before.instanceOf || !edit.after.instanceOf) return false;
  return isEdited(edit, (layer) => layer.instanceOf) || isEdited(edit, (layer) => layer.props);
}

function recordDetached(instance: DesignNode, key: string, detached: DesignNode): DesignNode {
  const frozenKeys = [...collectIds(detached)];
  return setOverride(
    frozenKeys.reduce((cleared, frozen) => setOverride(cleared, frozen, {}), instance),
    key,
    { detached },
  );
}

function recordNested(main: DesignNode | undefined, instance: DesignNode, edit: LayerEdit, lookup: MainLookup) {
  const { key, before, after, source } = edit;
  const ref = after.instanceOf ?? "";
  let next = patchOverride(instance, key, {
    props: isShallowEqual(after.props, source?.props) ? undefined : after.props,
  });
  if (ref !== before.instanceOf) {
    const asProp = setLayerProp(main, next, edit, "instance", ref);
    next = patchOverride(asProp ?? next, key, { swap: asProp || ref === source?.instanceOf ? undefined : ref });
  }

  const nestedMain = lookup(ref);
  if (!nestedMain) return next;
  const variant = chosenVariant(nestedMain, after.props);
  const formerIds = collectIds(before);
  const rekeyed = Object.entries(next.overrides ?? {}).flatMap(([innerKey, override]) => {
    const id = copyId(instance.id, innerKey);
    if (innerKey === key || !formerIds.has(id)) return [[innerKey, override] as const];
    const counterpart = findCounterpart(before, id, variant);
    return counterpart ? [[copyId(key, counterpart.id), override] as const] : [];
  });
  return withFields(next, { overrides: undefinedIfEmpty(Object.fromEntries(rekeyed)) });
}

function recordContent(main: DesignNode | undefined, instance: DesignNode, edit: LayerEdit): DesignNode {
  const { key, after, source } = edit;
  let next = instance;
  // The text of a layer that is still bound comes from its variable: a direct edit would have removed the binding.
  if (after.type === "text" && !after.bind?.text && isEdited(edit, ({ text, bind }) => (bind?.text ? null : text))) {
    const asProp = setLayerProp(main, next, edit, "text", after.text ?? "");
    const isSourceText = after.text === source?.text && !source?.bind?.text && !propertyOf(main, edit, "text");
    next = patchOverride(asProp ?? next, key, { text: asProp || isSourceText ? undefined : after.text });
  }
  if (!after.bind?.visible && isEdited(edit, ({ hidden, bind }) => (bind?.visible ? null : hidden))) {
    const asProp = setLayerProp(main, next, edit, "boolean", !after.hidden);
    const isSourceState = source && after.hidden === source.hidden && !source.bind?.visible;
    next = patchOverride(asProp ?? next, key, { hidden: asProp || isSourceState ? undefined : Boolean(after.hidden) });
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

function propertyOf(main: DesignNode | undefined, { source, before }: LayerEdit, wanted: PropertyType) {
  return main?.properties?.findLast(({ type, layer }) => type === wanted && layer === (source ?? before).name);
}

/**
 * Changes the prop that controls a layer. Returns undefined if no property controls it, or if the prop cannot have the
 * value, such as an empty text.
 */
function setLayerProp(
  main: DesignNode | undefined,
  instance: DesignNode,
  edit: LayerEdit,
  type: PropertyType,
  value: DesignProps[string],
): DesignNode | undefined {
  const property = propertyOf(main, edit, type);
  const props = property && { ...instance.props, [property.name]: value };
  return props && isShallowEqual(normalizeProps(props), props) ? { ...instance, props } : undefined;
}
