/*
 * Writes instances as calls of components, and collects the definitions of these components. For example, a React
 * export of two buttons, of which one has another label, contains:
 *
 *   <Button />
 *   <Button label="Pay" />
 *
 *   function Button({ label = "Buy" }) { … }
 *
 * The steps, with the files that contain them:
 * 1. `analyse-instances.ts` compares each instance with its main component. Here, it finds the other label, and adds a
 *    parameter for it to the component's draft.
 * 2. `component-parameters.ts` names the parameters and determines their defaults: `label = "Buy"`.
 * 3. `write-calls.ts` replaces the instances by calls, with an argument for each value that is not the default.
 * 4. `write-definitions.ts` writes the components that are called, with the parameters in place of the values.
 */
import type { DesignNode } from "@shared/design/types";
import { memoizeByIdentity } from "@/lib/cache/memoize-by-identity";
import { type CodeLayer, type ComponentDefinition, calledNames } from "../code-layer";
import { analyseInstances, type ComponentOptions } from "./analyse-instances";
import type { ComponentDraft } from "./component-drafts";
import { componentParameters } from "./component-parameters";
import { withCallsInside } from "./write-calls";
import { createDefinition } from "./write-definitions";

export interface ExportedComponents {
  readonly roots: readonly CodeLayer[];
  readonly definitions: readonly ComponentDefinition[];
}

export interface CallOptions extends ComponentOptions {
  /** The identifiers that parameters must not have. */
  readonly reserved: readonly string[];
  /** The name of the parameter for the declarations of a call, if the format needs one. */
  readonly rootStyle?: string;
}

export function extractComponents(roots: readonly DesignNode[], options: CallOptions): ExportedComponents {
  const analyses = analyseInstances(roots, options);
  const context = {
    analyses,
    // Safe to memoize: `analyseInstances` has finished, so the drafts no longer change.
    parametersOf: memoizeByIdentity((draft: ComponentDraft) => componentParameters(draft, options.reserved)),
    isNative: options.nativeKind !== undefined,
    rootStyle: options.rootStyle,
  };
  const page = roots.map((root) => withCallsInside(root, context));

  const drafts = new Map(Array.from(analyses.values(), ({ draft }) => [draft.name, draft]));
  const names = new Set(calledNames(page));
  const definitions: ComponentDefinition[] = [];
  // Components can call further components, which are added to the set during this loop.
  for (const name of names) {
    const draft = drafts.get(name);
    if (!draft) continue;
    const definition = createDefinition(draft, context);
    definitions.push(definition);
    for (const used of definition.uses) names.add(used);
  }
  return { roots: page, definitions };
}
