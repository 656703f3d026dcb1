import type { FontService } from "@shared/design/fonts/stylesheets";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import type { TokenValues } from "../model/tokens/token-modes";
import type { CodeLayer, ComponentDefinition } from "./code-layer";

export interface ExportOptions {
  /** A layer's or board's name; the component is named after it. */
  readonly name: string;
  /** The text of tokens.css. */
  readonly tokens: string;
  /** The token mode of the board. */
  readonly mode?: string;
  /** The size of the board whose root layer is exported. */
  readonly board?: { readonly width: number; readonly height: number };
  /** For layers without their board: what `inheritedTextStyle` returns. */
  readonly inherit?: DesignStyle;
  /** Finds main components, so that instances become components. Without it they are written as plain layers. */
  readonly mains?: (ref: string) => DesignNode | null | undefined;
  /** Where the page loads its web fonts from. By default the public service. */
  readonly fontService?: FontService;
}

/** What the writers of components get. */
export interface ComponentSource {
  /** The name of the exported component itself. */
  readonly name: string;
  readonly roots: readonly CodeLayer[];
  /** The components that the layers call. */
  readonly definitions: readonly ComponentDefinition[];
  /** In the board's mode, for formats without CSS. */
  readonly tokens: TokenValues;
  /** `@keyframes` rules, one per line. */
  readonly keyframes: string;
  /** `link` elements, one per line. */
  readonly fontLinks: string;
}
