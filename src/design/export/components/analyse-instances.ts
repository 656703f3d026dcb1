/*
 * Compares instances with their main components. Every difference becomes a parameter of the component, which
 * guarantees that a call looks like the instance.
 */
import type { DesignNode } from "@shared/design/types";
import { dependencyRefs } from "../../model/components/component-graph";
import { chosenVariant, variantsOf } from "../../model/components/variants";
import { type ComponentDraft, draftComponent, exposeValue, hasUniformValue } from "./component-drafts";
import { findInstanceDifferences, type NativeKind } from "./differences";
import { visibleChildren } from "./looks";

export interface ComponentOptions {
  readonly mains: (ref: string) => DesignNode | null | undefined;
  /** Prepares the root layer of a main component in the same way as the exported layers. */
  readonly prepare: (layer: DesignNode) => DesignNode;
  /** Returns the name of a new component. `isTaken` returns whether another component has that name. */
  readonly nameOf: (main: DesignNode, isTaken: (name: string) => boolean) => string;
  /** Determines the type of a parameter. Set only for formats without CSS. */
  readonly nativeKind?: NativeKind;
}

/** An instance that can be written as a call. */
interface InstanceAnalysis {
  readonly draft: ComponentDraft;
  readonly variant: DesignNode;
  /** The index of `variant` in the component. */
  readonly index: number;
}

export type InstanceAnalyses = ReadonlyMap<DesignNode, InstanceAnalysis>;

/** Analyses all instances below the roots. The roots themselves are always written as layers. */
export function analyseInstances(roots: readonly DesignNode[], options: ComponentOptions): InstanceAnalyses {
  const { mains, prepare, nameOf, nativeKind } = options;
  const drafts = new Map<string, ComponentDraft>();
  const analyses = new Map<DesignNode, InstanceAnalysis>();
  const usedRefs = new Map<string, ReadonlySet<string>>();

  function getOrCreateDraft(ref: string): ComponentDraft | undefined {
    const known = drafts.get(ref);
    const main = known ? undefined : mains(ref);
    if (!main) return known;
    const names = new Set(Array.from(drafts.values(), ({ name }) => name));
    const draft = draftComponent({ ref, main, name: nameOf(main, (name) => names.has(name)) }, prepare);
    drafts.set(ref, draft);
    return draft;
  }

  /**
   * Whether a component uses another one, directly or indirectly. A component that called itself would never finish
   * rendering.
   */
  function usesComponent(ref: string, target: string): boolean {
    const used = usedRefs.get(ref) ?? dependencyRefs([ref], { get: (one) => mains(one) ?? undefined });
    usedRefs.set(ref, used);
    return used.has(target);
  }

  function visit(layer: DesignNode, enclosing?: ComponentDraft): void {
    if (analyses.has(layer)) return;
    const analysis = layer.instanceOf && analyseInstance(layer, layer.instanceOf, enclosing);
    if (analysis) analyses.set(layer, analysis);
    else for (const child of layer.children ?? []) visit(child, enclosing);
  }

  function analyseInstance(
    instance: DesignNode,
    ref: string,
    enclosing?: ComponentDraft,
  ): InstanceAnalysis | undefined {
    if (enclosing && usesComponent(ref, enclosing.ref)) return undefined;
    const draft = getOrCreateDraft(ref);
    const index = draft ? Math.max(0, variantsOf(draft.main).indexOf(chosenVariant(draft.main, instance.props))) : 0;
    const variant = draft?.variants[index];
    if (!draft || !variant || variant.children?.length !== instance.children?.length) return undefined;
    if (!draft.properties.every((property) => hasUniformValue(instance, property))) return undefined;
    const differences = [...findInstanceDifferences(draft, variant, instance, nativeKind)];
    if (differences.some(({ kind }) => kind === undefined)) return undefined;
    for (const { key, layer, copy, kind, property, isCovered } of differences) {
      if (kind && !isCovered) exposeValue(draft, layer, key, kind, property);
      if (kind === "text" && copy.text?.includes("\n")) draft.multiline.add(key);
      if (kind === "slot") visit(copy, enclosing);
    }
    return { draft, variant, index };
  }

  for (const root of roots) for (const child of visibleChildren(root)) visit(child);
  // Components can use further components, which are added to the map during this loop.
  for (const draft of drafts.values()) {
    for (const child of draft.variants.flatMap(({ children = [] }) => children)) visit(child, draft);
  }
  return analyses;
}
