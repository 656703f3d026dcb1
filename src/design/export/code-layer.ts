/* The input of the writers for component formats: layers, with the effects of the component's parameters on them. */
import type { DesignNode, DesignStyle } from "@shared/design/types";

export interface CodeLayer extends DesignNode {
  readonly children?: readonly CodeLayer[];
  readonly code?: LayerCode;
}

/** The effects of parameters on a layer. Each string is the identifier of a parameter of the enclosing component. */
export interface LayerCode {
  readonly text?: string;
  readonly src?: string;
  /** The parameter whose declarations are added to the layer's style. */
  readonly style?: string;
  /** The parameter that determines whether the layer is shown. */
  readonly show?: string;
  /** The parameter whose content replaces the layer. The layer itself is the default content. */
  readonly slot?: string;
  /** The call that replaces the layer, if it is an instance of a component. */
  readonly call?: ComponentCall;
}

export interface ComponentCall {
  readonly name: string;
  readonly arguments: readonly CallArgument[];
  /** The style that the instance sets on the component's root layer, such as its position. */
  readonly style: DesignStyle;
  readonly containsLinks: boolean;
}

export type CallArgument = ArgumentValue & { readonly identifier: string };

export type ArgumentValue =
  | { readonly kind: "text" | "src" | NativeValueKind; readonly value: string }
  | { readonly kind: "show"; readonly value: boolean }
  | { readonly kind: "style"; readonly value: DesignStyle }
  | { readonly kind: "slot"; readonly value: CodeLayer };

/**
 * The type of a parameter for a single CSS value. It is used in formats that have no styles to which declarations could
 * be added.
 */
export type NativeValueKind = "color" | "size";

export interface Parameter {
  readonly identifier: string;
  readonly kind: ArgumentValue["kind"];
  /** The parameter's default value; undefined for a style or slot. */
  readonly fallback?: string | boolean;
}

export interface ComponentDefinition {
  readonly name: string;
  readonly parameters: readonly Parameter[];
  /**
   * The component's variants. The first one is the default and is rendered if the conditions of no other variant are
   * met.
   */
  readonly variants: readonly ComponentVariant[];
  /** The names of the components that this one calls. */
  readonly uses: readonly string[];
}

export interface ComponentVariant {
  readonly root: CodeLayer;
  readonly conditions: readonly { readonly identifier: string; readonly value: string }[];
}

/**
 * Marks a value as a reference to a parameter, which is written as code. `safeStyleValue` accepts no value with this
 * character, so that a hostile design cannot add code of its own.
 */
const PARAMETER_MARK = "<";

/** Returns a style value that refers to a parameter, for formats that cannot add declarations. */
export function parameterValue(identifier: string): string {
  return PARAMETER_MARK + identifier;
}

export function parameterOf(value: string | undefined): string | undefined {
  return value?.startsWith(PARAMETER_MARK) ? value.slice(1) : undefined;
}

/** Yields the layers and all their descendants that can be visible, including those in the slots of calls. */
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

/** Returns the names of the components that the layers call. */
export function calledNames(layers: readonly CodeLayer[]): readonly string[] {
  return [...new Set(Array.from(shownLayers(layers)).flatMap(({ code }) => code?.call?.name ?? []))];
}

/** Whether the layer contains a link. HTML does not allow a link inside another one. */
export function containsLinks({ children = [], spans = [], code }: CodeLayer): boolean {
  if (code?.call) return code.call.containsLinks;
  const inside = Array.from(shownLayers(children));
  return [{ spans }, ...inside].some((layer) => layer.spans?.some(({ href }) => href)) || inside.some(isLink);
}

function isLink({ link, tag, code }: CodeLayer): boolean {
  return link !== undefined || tag === "a" || code?.call?.containsLinks === true;
}
