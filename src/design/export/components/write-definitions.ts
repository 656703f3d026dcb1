/* Writes the definitions of components: the layers of each variant, with the parameters that affect them. */
import { omitUndefined } from "@shared/design/values";
import { withFields } from "../../model/layer-tree";
import {
  type CodeLayer,
  type ComponentDefinition,
  type ComponentVariant,
  calledNames,
  type Parameter,
  parameterValue,
} from "../code-layer";
import { type ComponentDraft, targetsOf, variantPropertyId } from "./component-drafts";
import { isRoot, type KeyedLayer, keyedChildren, keyedRoot } from "./layer-keys";
import { asCall, type CallContext, createCall, withCallsInside } from "./write-calls";

export interface DefinitionContext extends CallContext {
  /** The name of the parameter for the declarations of a call, if the format needs one. */
  readonly rootStyle: string | undefined;
}

export function createDefinition(draft: ComponentDraft, context: DefinitionContext): ComponentDefinition {
  const parameters = context.parametersOf(draft);
  const variants = new Map<string, ComponentVariant>();
  for (const { root, values } of draft.variants) {
    const conditions = Array.from(values, ([name, value]) => {
      return { identifier: parameters.get(variantPropertyId(name))?.identifier ?? "", value };
    });
    const id = JSON.stringify(conditions);
    // If several variants have the same values, instances show the first.
    if (!variants.has(id)) variants.set(id, { root: withParameters(draft, keyedRoot(root), context), conditions });
  }
  const roots = Array.from(variants.values(), ({ root }) => root);
  return {
    name: draft.name,
    parameters: [...parameters.values()],
    variants: [...variants.values()],
    uses: calledNames(roots),
  };
}

/** Returns a layer of a component together with the effects of the parameters on it and on the layers inside. */
function withParameters(draft: ComponentDraft, keyed: KeyedLayer, context: DefinitionContext): CodeLayer {
  const { layer, key } = keyed;
  const identifiers: { [kind in Parameter["kind"]]?: string } = {};
  const values: Record<string, string> = {};
  for (const { id, kind, property } of targetsOf(draft, keyed)) {
    const identifier = context.parametersOf(draft).get(id)?.identifier;
    if (identifier && property) values[property] = parameterValue(identifier);
    else identifiers[kind] = identifier;
  }
  const { show, slot, text, src, style = isRoot(keyed) ? context.rootStyle : undefined } = identifiers;
  const call = isRoot(keyed) ? undefined : createCall(layer, context);
  const code = omitUndefined({ show, slot, text, src, style, call });

  const hasLines = text && !context.isNative && (draft.multiline.has(key) || layer.text?.includes("\n"));
  const shown = withFields(layer, {
    style: { ...(hasLines && { "white-space": "pre-line" }), ...layer.style, ...values },
    ...(show && { hidden: undefined }),
  });
  if (call) return asCall(shown, code);
  // A slot's default content is written without parameters.
  if (slot || !layer.children) return { ...withCallsInside(shown, context), code };
  return { ...shown, children: keyedChildren(keyed).map((child) => withParameters(draft, child, context)), code };
}
