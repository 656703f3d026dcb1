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

/** Something that an instance shows differently from its variant. */
export interface Difference {
  readonly key: LayerKey;
  /** The variant's layer, and the instance's. */
  readonly layer: DesignNode;
  readonly copy: DesignNode;
  /** Undefined if no parameter can express it. */
  readonly kind: Target["kind"] | undefined;
  readonly property?: string;
  /** The component has a parameter for it already. */
  readonly isCovered: boolean;
}

/** For formats without CSS: the kind of parameter that can stand for both values of a property, if any. */
export type NativeKind = (
  property: string,
  from: string | undefined,
  to: string | undefined,
) => NativeValueKind | undefined;

/** The root's own declarations count only in formats without CSS: in all others they are part of each call. */
export function* differencesIn(
  draft: ComponentDraft,
  layer: DesignNode,
  copy: DesignNode,
  nativeKind: NativeKind | undefined,
  key: LayerKey = ROOT_KEY,
): Generator<Difference> {
  const isRoot = key === ROOT_KEY;
  const covered = new Set(targetsOf(draft, layer, key).map(({ kind }) => kind));
  const difference = (kind: Target["kind"]) => ({ key, layer, copy, kind, isCovered: covered.has(kind) });

  if (!isRoot && !layer.hidden !== !copy.hidden) yield difference("show");
  if (copy.hidden && !isRoot) return;
  const isInstance = !isRoot && layer.instanceOf !== undefined;
  if (covered.has("slot") || isInstance) {
    if (!hasSameLook(layer, copy, !covered.has("slot"))) return yield difference("slot");
    if (covered.has("slot")) return;
  } else if (!isRoot && (!hasSameShape(layer, copy) || layer.children?.length !== copy.children?.length)) {
    return yield difference("slot");
  }

  const changed = Object.keys(styleDifference(layer.style, copy.style));
  if (nativeKind) {
    for (const property of changed) {
      if (isRoot && INSTANCE_OWN_STYLES.has(property)) continue;
      const kind = isInstance ? undefined : nativeKind(property, layer.style[property], copy.style[property]);
      yield { key, layer, copy, kind, property, isCovered: false };
    }
  } else if (changed.length > 0 && !isRoot) {
    yield difference("style");
  }
  if (isInstance) return;
  if (layer.text !== copy.text) yield difference("text");
  if (layer.src !== copy.src) yield difference("src");
  for (const [index, child] of keyedChildren(layer, key).entries()) {
    const counterpart = copy.children?.[index];
    if (counterpart) yield* differencesIn(draft, child.layer, counterpart, nativeKind, child.key);
  }
}
