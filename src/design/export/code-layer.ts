/* What the writers of component formats get: layers, and what the code around them decides about them. */
import type { DesignNode, DesignStyle } from "@shared/design/types";

export interface CodeLayer extends DesignNode {
  readonly children?: readonly CodeLayer[];
  readonly code?: LayerCode;
}

/** Each string is the identifier of a parameter of the enclosing component. */
export interface LayerCode {
  readonly text?: string;
  readonly src?: string;
  /** Declarations that are added to the layer's own. */
  readonly style?: string;
  /** Whether the layer is shown. */
  readonly show?: string;
  /** Replaces the layer, which is only the default. */
  readonly slot?: string;
  /** The layer is an instance, written as a call of its component. */
  readonly call?: ComponentCall;
}

export interface ComponentCall {
  readonly name: string;
  readonly arguments: readonly CallArgument[];
  /** What the instance sets on the component's root layer, such as its position. */
  readonly style: DesignStyle;
  readonly holdsLinks: boolean;
}

export type CallArgument = ArgumentValue & { readonly identifier: string };

export type ArgumentValue =
  | { readonly kind: "text" | "src" | NativeValueKind; readonly value: string }
  | { readonly kind: "show"; readonly value: boolean }
  | { readonly kind: "style"; readonly value: DesignStyle }
  | { readonly kind: "slot"; readonly value: CodeLayer };

/** A single CSS value, where a format has no styles that can be added. */
export type NativeValueKind = "color" | "size";

export interface Parameter {
  readonly identifier: string;
  readonly kind: ArgumentValue["kind"];
  /** Undefined for a style or slot. */
  readonly fallback?: string | boolean;
}

export interface ComponentDefinition {
  readonly name: string;
  readonly parameters: readonly Parameter[];
  /** The first is the default: it is shown if no other one's conditions hold. */
  readonly variants: readonly ComponentVariant[];
  /** The names of the components that it calls. */
  readonly uses: readonly string[];
}

export interface ComponentVariant {
  readonly root: CodeLayer;
  readonly conditions: readonly { readonly identifier: string; readonly value: string }[];
}

/** No CSS value starts with this character. */
const PARAMETER_MARK = "\u0001";

/** A value in a style that stands for a parameter, in formats that cannot add declarations. */
export function parameterValue(identifier: string): string {
  return PARAMETER_MARK + identifier;
}

export function parameterOf(value: string | undefined): string | undefined {
  return value?.startsWith(PARAMETER_MARK) ? value.slice(1) : undefined;
}

/** The layers and all below them that can be shown, also those in the slots of calls. */
export function* shownLayers(layers: readonly CodeLayer[]): Generator<CodeLayer> {
  for (const layer of layers) {
    if (layer.hidden) continue;
    yield layer;
    yield* shownLayers(layer.children ?? []);
    for (const argument of layer.code?.call?.arguments ?? []) {
      if (argument.kind === "slot") yield* shownLayers([argument.value]);
    }
  }
}

/** Whether a link is inside the layer, which a page does not allow inside another link. */
export function holdsLinks({ children = [], spans = [], code }: CodeLayer): boolean {
  if (code?.call) return code.call.holdsLinks;
  const inside = Array.from(shownLayers(children));
  return [{ spans }, ...inside].some((layer) => layer.spans?.some(({ href }) => href)) || inside.some(isLink);
}

function isLink({ link, tag, code }: CodeLayer): boolean {
  return link !== undefined || tag === "a" || code?.call?.holdsLinks === true;
}
