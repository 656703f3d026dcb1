/*
 * Compares instances with their main components. Every difference becomes a parameter of the component, which
 * guarantees that a call looks like the instance.
 */
import type { DesignNode } from "@shared/design/types";
import { dependencyRefs } from "../../model/components/component-graph";
import { chosenVariant, variantsOf } from "../../model/components/variants";
import {
  type ComponentDraft,
  type DraftVariant,
  draftComponent,
  exposeValue,
  hasUniformValue,
} from "./component-drafts";
import { findInstanceDifferences, type NativeKind } from "./differences";
import { keyedRoot } from "./layer-keys";
import { visibleChildren } from "./looks";

export interface ComponentOptions {
  readonly mains: (ref: string) => DesignNode | null | undefined;
  /** Prepares the root layer of a main component in the same way as the exported layers. */
  readonly prepare: (layer: DesignNode) => DesignNode;
  /** Returns the name of a new component. `isTaken` returns whether another component has that name. */
  readonly nameOf: (main: DesignNode, isTaken: (name: string) => boolean) => string;
  /** Determines the type of a parameter. Set only for formats without CSS. */
  readonly nativeKind?: NativeKind;
  /**
   * The prepared root layers of all boards that can be exported. If there are any, the components get parameters only
   * for the instances in them, so that they are the same whichever board is exported.
   */
  readonly boards?: readonly DesignNode[];
}

/** An instance that can be written as a call. */
interface InstanceAnalysis {
  readonly draft: ComponentDraft;
  readonly variant: DraftVariant;
}

export type InstanceAnalyses = ReadonlyMap<DesignNode, InstanceAnalysis>;

/** Analyses all instances below the roots. The roots themselves are always written as layers. */
export function analyseInstances(roots: readonly DesignNode[], options: ComponentOptions): InstanceAnalyses {
  const { mains, prepare, nameOf, nativeKind, boards = [] } = options;
  const drafts = new Map<string, ComponentDraft>();
  const analyses = new Map<DesignNode, InstanceAnalysis>();
  const usedRefs = new Map<string, ReadonlySet<string>>();
  /**
   * Set once all boards have been analysed. The components then stay as they are, and instances that would need another
   * component or parameter are exported as plain layers.
   */
  let isComplete = false;

  function getOrCreateDraft(ref: string): ComponentDraft | undefined {
    const known = drafts.get(ref);
    if (known || isComplete) return known;
    const main = mains(ref);
    if (!main) return undefined;
    const isTaken = (name: string) => [...drafts.values()].some((draft) => draft.name === name);
    const draft = draftComponent({ ref, main, name: nameOf(main, isTaken) }, prepare);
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

  /**
   * Whether the layer gives tokens other values, as a frame with its own mode does. Native components contain the
   * values of the main component's tokens, so instances in such a frame are written as layers.
   */
  const changesNativeValues = ({ style }: DesignNode) =>
    nativeKind !== undefined && Object.keys(style).some((property) => property.startsWith("--"));

  /** Analyses the instances in a branch. `enclosing` is the component that contains the layer, if any. */
  function visit(layer: DesignNode, enclosing?: ComponentDraft): void {
    if (analyses.has(layer) || changesNativeValues(layer)) return;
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
    if (!draft) return undefined;
    const variant = variantOf(draft, instance);
    if (!variant || variant.root.children?.length !== instance.children?.length) return undefined;
    if (!draft.properties.every((property) => hasUniformValue(instance, property))) return undefined;
    const pair = { ...keyedRoot(variant.root), copy: instance };
    const differences = [...findInstanceDifferences(draft, pair, nativeKind)];
    if (differences.some(({ kind, isCovered }) => kind === undefined || (isComplete && !isCovered))) return undefined;
    for (const difference of differences) {
      const { key, copy, kind, property, isCovered } = difference;
      if (kind && !isCovered) exposeValue(draft, difference, kind, property);
      if (kind === "text" && copy.text?.includes("\n")) draft.multiline.add(key);
      if (kind === "slot") visit(copy, enclosing);
    }
    return { draft, variant };
  }

  function visitRoots(layers: readonly DesignNode[]): void {
    for (const root of layers) if (!changesNativeValues(root)) for (const child of visibleChildren(root)) visit(child);
  }

  visitRoots(boards.length > 0 ? boards : roots);
  // Components can use further components, which are added to the map during this loop.
  for (const draft of drafts.values()) {
    for (const { root } of draft.variants) for (const child of root.children ?? []) visit(child, draft);
  }
  isComplete = boards.length > 0;
  if (isComplete) visitRoots(roots);
  return analyses;
}

function variantOf({ main, variants }: ComponentDraft, instance: DesignNode): DraftVariant | undefined {
  const index = variantsOf(main).indexOf(chosenVariant(main, instance.props));
  return variants[Math.max(0, index)]; // A main component without variants has itself as the only one.
}
