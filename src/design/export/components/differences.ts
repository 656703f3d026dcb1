import type { DesignNode } from "@shared/design/types";
import { INSTANCE_OWN_STYLES } from "../../model/components/instance-styles";
import type { NativeValueKind } from "../code-layer";
import {
  type ComponentDraft,
  keyedChildren,
  type LayerKey,
  ROOT_KEY,
  type Target,
  targetsOf,
} from "./component-drafts";
import { hasSameLook, hasSameShape, styleDifference } from "./looks";

/** A difference between an instance and its variant. */
export interface Difference {
  readonly key: LayerKey;
  /** The layer in the variant. */
  readonly layer: DesignNode;
  /** The corresponding layer in the instance. */
  readonly copy: DesignNode;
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
 * Yields the differences between a variant and an instance. The style of the root layer is compared only for formats
 * without CSS, because in all others it is part of each call.
 */
export function* findInstanceDifferences(
  draft: ComponentDraft,
  layer: DesignNode,
  copy: DesignNode,
  nativeKind: NativeKind | undefined,
  key: LayerKey = ROOT_KEY,
): Generator<Difference> {
  const isRoot = key === ROOT_KEY;
  const covered = new Set(targetsOf(draft, layer, key).map(({ kind }) => kind));
  const createDifference = (kind: Target["kind"]) => ({ key, layer, copy, kind, isCovered: covered.has(kind) });

  if (!isRoot && !layer.hidden !== !copy.hidden) yield createDifference("show");
  if (copy.hidden && !isRoot) return;
  const isInstance = !isRoot && layer.instanceOf !== undefined;
  if (covered.has("slot") || isInstance) {
    if (!hasSameLook(layer, copy, !covered.has("slot"))) return yield createDifference("slot");
    if (covered.has("slot")) return;
  } else if (!isRoot && (!hasSameShape(layer, copy) || layer.children?.length !== copy.children?.length)) {
    return yield createDifference("slot");
  }

  const changed = Object.keys(styleDifference(layer.style, copy.style));
  if (nativeKind) {
    for (const property of changed) {
      if (isRoot && INSTANCE_OWN_STYLES.has(property)) continue;
      const kind = isInstance ? undefined : nativeKind(property, layer.style[property], copy.style[property]);
      yield { key, layer, copy, kind, property, isCovered: false };
    }
  } else if (changed.length > 0 && !isRoot) {
    yield createDifference("style");
  }
  if (isInstance) return;
  if (layer.text !== copy.text) yield createDifference("text");
  if (layer.src !== copy.src) yield createDifference("src");
  for (const [index, child] of keyedChildren(layer, key).entries()) {
    const counterpart = copy.children?.[index];
    if (counterpart) yield* findInstanceDifferences(draft, child.layer, counterpart, nativeKind, child.key);
  }
}
