import type { FontService } from "@shared/design/fonts/stylesheets";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import type { Box } from "../model/geometry";
import type { TokenValues } from "../model/tokens/token-modes";
import type { CodeLayer, ComponentDefinition } from "./code-layer";

export interface ExportOptions {
  /** The name of the layer or board, from which the component's name is derived. */
  readonly name: string;
  /** The text of tokens.css. */
  readonly tokens: string;
  /** The token mode of the board. */
  readonly mode?: string;
  /** The size of the board whose root layer is exported. */
  readonly board?: { readonly width: number; readonly height: number };
  /** Returns the box in which the canvas shows a layer inside its frame. Used only by formats without constraints. */
  readonly boxOf?: (layerId: string) => Box | null;
  /** The style from `inheritedTextStyle`, if layers are exported without their board. */
  readonly inherit?: DesignStyle;
  /**
   * Returns a main component, so that its instances are exported as components. Without this function, they are
   * exported as plain layers.
   */
  readonly mains?: (ref: string) => DesignNode | null | undefined;
  /**
   * The root layers of all boards, in a fixed order. Vue and Svelte components are files that several exported boards
   * share, so each one needs the parameters for the instances on all boards.
   */
  readonly boards?: readonly DesignNode[];
  /** The service from which the page loads its web fonts. The default is the public service. */
  readonly fontService?: FontService;
}

/** The input of the writers for component formats. */
export interface ComponentSource {
  /** The name of the exported component itself. */
  readonly name: string;
  readonly roots: readonly CodeLayer[];
  /** The definitions of the components that the layers call. */
  readonly definitions: readonly ComponentDefinition[];
  /** The values of the tokens in the board's mode, for formats without CSS. */
  readonly tokens: TokenValues;
  /** The `@keyframes` rules, one per line. */
  readonly keyframes: string;
  /** The `link` elements for the fonts, one per line. */
  readonly fontLinks: string;
}
