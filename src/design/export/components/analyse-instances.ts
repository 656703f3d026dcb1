/*
 * What an instance shows is compared with its main. Every difference becomes a parameter of the component, so a call
 * looks like the instance by construction.
 */
import type { DesignNode } from "@shared/design/types";
import { dependencyRefs } from "../../model/components/component-graph";
import { INSTANCE_OWN_STYLES } from "../../model/components/instance-styles";
import { chosenVariant, variantsOf } from "../../model/components/variants";
import type { NativeValueKind } from "../code-layer";
import {
  type ComponentDraft,
  draftComponent,
  exposeValue,
  isUniform,
  keyedChildren,
  type LayerKey,
  ROOT_KEY,
  targetsOf,
} from "./component-drafts";
import { hasSameLook, hasSameShape, styleDifference } from "./looks";

export interface ComponentOptions {
  readonly mains: (ref: string) => DesignNode | null | undefined;
  /** Rewrites the root layer of a main as the exported layers were. */
  readonly prepare: (layer: DesignNode) => DesignNode;
  /** The name of a new component. It must differ from those that are taken. */
  readonly nameOf: (main: DesignNode, isTaken: (name: string) => boolean) => string;
  /** For formats without CSS: the kind of parameter that can stand for both values of this property, if any. */
  readonly nativeKind?: (
    property: string,
    from: string | undefined,
    to: string | undefined,
  ) => NativeValueKind | undefined;
}

/** An instance that can be written as a call. */
export interface InstanceAnalysis {
  readonly draft: ComponentDraft;
  readonly variant: DesignNode;
  /** The index of that variant. */
  readonly index: number;
}

export type InstanceAnalyses = ReadonlyMap<DesignNode, InstanceAnalysis>;

/** The roots themselves stay layers. */
export function analyseInstances(roots: readonly DesignNode[], options: ComponentOptions): InstanceAnalyses {
  const { mains, prepare, nameOf, nativeKind } = options;
  const drafts = new Map<string, ComponentDraft>();
  const analyses = new Map<DesignNode, InstanceAnalysis>();
  const usedRefs = new Map<string, ReadonlySet<string>>();

  function draftOf(ref: string): ComponentDraft | undefined {
    const known = drafts.get(ref);
    const main = known ? undefined : mains(ref);
    if (!main) return known;
    const names = new Set(Array.from(drafts.values(), ({ name }) => name));
    const draft = draftComponent({ ref, main, name: nameOf(main, (name) => names.has(name)) }, prepare);
    drafts.set(ref, draft);
    return draft;
  }

  /** A component that called itself would never end. */
  function leadsTo(ref: string, target: string): boolean {
    const used = usedRefs.get(ref) ?? dependencyRefs([ref], { get: (one) => mains(one) ?? undefined });
    usedRefs.set(ref, used);
    return used.has(target);
  }

  function visit(layer: DesignNode, enclosing?: ComponentDraft): void {
    if (analyses.has(layer)) return;
    const analysis = layer.instanceOf && analyse(layer, layer.instanceOf, enclosing);
    if (analysis) analyses.set(layer, analysis);
    else for (const child of layer.children ?? []) visit(child, enclosing);
  }

  function analyse(instance: DesignNode, ref: string, enclosing?: ComponentDraft): InstanceAnalysis | undefined {
    if (enclosing && leadsTo(ref, enclosing.ref)) return undefined;
    const draft = draftOf(ref);
    const index = draft ? Math.max(0, variantsOf(draft.main).indexOf(chosenVariant(draft.main, instance.props))) : 0;
    const variant = draft?.variants[index];
    if (!draft || !variant || variant.children?.length !== instance.children?.length) return undefined;
    if (!draft.properties.every((property) => isUniform(instance, property))) return undefined;
    if (!exposeStyle(draft, variant, instance, ROOT_KEY)) return undefined;
    exposeChildren(draft, variant, instance, ROOT_KEY, enclosing);
    return { draft, variant, index };
  }

  function exposeChildren(
    draft: ComponentDraft,
    source: DesignNode,
    copy: DesignNode,
    key: LayerKey,
    enclosing?: ComponentDraft,
  ) {
    for (const [index, child] of keyedChildren(source, key).entries()) {
      const counterpart = copy.children?.[index];
      if (counterpart) exposeLayer(draft, child.layer, counterpart, child.key, enclosing);
    }
  }

  function exposeLayer(
    draft: ComponentDraft,
    source: DesignNode,
    copy: DesignNode,
    key: LayerKey,
    enclosing?: ComponentDraft,
  ) {
    const kinds = new Set(targetsOf(draft, source, key).map(({ kind }) => kind));
    if (!source.hidden !== !copy.hidden && !kinds.has("show")) exposeValue(draft, source, key, "show");
    if (copy.hidden) return;

    const isWhole = source.instanceOf !== undefined || kinds.has("slot");
    const isReplaced = isWhole
      ? !hasSameLook(source, copy, !kinds.has("slot"))
      : !hasSameShape(source, copy) || source.children?.length !== copy.children?.length;
    if (isReplaced || (!kinds.has("slot") && !exposeStyle(draft, source, copy, key))) {
      if (!kinds.has("slot")) exposeValue(draft, source, key, "slot");
      visit(copy, enclosing);
    }
    if (isWhole || isReplaced) return;
    if (source.text !== copy.text && !kinds.has("text")) exposeValue(draft, source, key, "text");
    if (copy.text?.includes("\n")) draft.multiline.add(key);
    if (source.src !== copy.src && !kinds.has("src")) exposeValue(draft, source, key, "src");
    exposeChildren(draft, source, copy, key, enclosing);
  }

  /** False if no parameters can express the difference. */
  function exposeStyle(draft: ComponentDraft, source: DesignNode, copy: DesignNode, key: LayerKey): boolean {
    const isRoot = key === ROOT_KEY;
    const difference = Object.keys(styleDifference(source.style, copy.style));
    if (!nativeKind) {
      // The root's declarations are part of every call.
      if (difference.length > 0 && !isRoot) exposeValue(draft, source, key, "style");
      return true;
    }
    const changed = difference.filter((property) => !isRoot || !INSTANCE_OWN_STYLES.has(property));
    const kinds = changed.map((property) => nativeKind(property, source.style[property], copy.style[property]));
    if (source.instanceOf && !isRoot && changed.length > 0) return false;
    if (kinds.includes(undefined)) return false;
    for (const [index, property] of changed.entries()) {
      const kind = kinds[index];
      if (kind) exposeValue(draft, source, key, kind, property);
    }
    return true;
  }

  for (const root of roots) for (const child of visibleChildren(root)) visit(child);
  // Mains use further mains, which join the map while it is read.
  for (const draft of drafts.values()) {
    for (const child of draft.variants.flatMap(({ children = [] }) => children)) visit(child, draft);
  }
  return analyses;
}

function visibleChildren({ children = [] }: DesignNode): DesignNode[] {
  return children.filter(({ hidden }) => !hidden);
}
