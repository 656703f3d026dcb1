import { INSTANCE_OWN_STYLES } from "../../model/components/instance-styles";
import type { NativeValueKind } from "../code-layer";
import { type ComponentDraft, type Target, targetsOf } from "./component-drafts";
import { isNestedInstance, isRoot, type LayerPair, pairedChildren } from "./layer-keys";
import { hasSameLook, hasSameShape, styleDifference } from "./looks";

/** A difference between an instance and its variant. */
export interface Difference extends LayerPair {
  /** The type of parameter that can express the difference; undefined if none can. */
  readonly kind: Target["kind"] | undefined;
  readonly property?: string;
  /** Whether the component already has a parameter for the difference. */
  readonly isCovered: boolean;
}

/**
 * For formats without CSS: returns the type of parameter that can have both values of a property; undefined if there is
 * none.
 */
export type NativeKind = (
  property: string,
  from: string | undefined,
  to: string | undefined,
) => NativeValueKind | undefined;

/**
 * Yields the differences between a layer and its copy in an instance, including those of the layers inside. The style
 * of the root layer is compared only for formats without CSS, because in all others it is part of each call.
 */
export function* findInstanceDifferences(
  draft: ComponentDraft,
  pair: LayerPair,
  nativeKind: NativeKind | undefined,
): Generator<Difference> {
  const { layer, copy } = pair;
  const isInstance = isNestedInstance(pair);
  const covered = new Set(targetsOf(draft, pair).map(({ kind }) => kind));
  const createDifference = (kind: Target["kind"]) => ({ ...pair, kind, isCovered: covered.has(kind) });

  if (!isRoot(pair)) {
    if (!layer.hidden !== !copy.hidden) yield createDifference("show");
    if (copy.hidden) return;
    const hasSlot = covered.has("slot");
    const hasSameContent =
      hasSlot || isInstance
        ? hasSameLook(layer, copy, !hasSlot)
        : hasSameShape(layer, copy) && layer.children?.length === copy.children?.length;
    if (!hasSameContent) return yield createDifference("slot");
    if (hasSlot) return;
  }

  const changed = Object.keys(styleDifference(layer.style, copy.style));
  if (nativeKind) {
    for (const property of changed) {
      if (isRoot(pair) && INSTANCE_OWN_STYLES.has(property)) continue;
      const kind = isInstance ? undefined : nativeKind(property, layer.style[property], copy.style[property]);
      yield { ...pair, kind, property, isCovered: false };
    }
  } else if (changed.length > 0 && !isRoot(pair)) {
    yield createDifference("style");
  }
  // The layers inside a nested instance belong to another component.
  if (isInstance) return;
  if (layer.text !== copy.text) yield createDifference("text");
  if (layer.src !== copy.src) yield createDifference("src");
  for (const child of pairedChildren(pair)) yield* findInstanceDifferences(draft, child, nativeKind);
}
