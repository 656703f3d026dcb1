/* The types of the design format. Members are declared in the order in which they are written to a file. Undefined
   members are left out, never written as null. */

export const NODE_TYPES = ["frame", "text", "image", "vector"] as const;
export type DesignNodeType = (typeof NODE_TYPES)[number];

export const LINK_TRANSITIONS = ["instant", "slide", "dissolve"] as const;
export type DesignTransition = (typeof LINK_TRANSITIONS)[number];

export const SHADER_PRESETS = ["mesh", "grain", "waves", "aurora", "noise"] as const;
export type ShaderPreset = (typeof SHADER_PRESETS)[number];

/** CSS declarations with kebab-case names. Their order matters: a later shorthand overrides an earlier longhand. */
export type DesignStyle = Readonly<Record<string, string>>;

/** A layer. Its `type` determines which optional members it may have; `normalizeArtboard` enforces this. */
export interface DesignNode {
  /** The layer's id, which is unique within its artboard only. */
  readonly id: string;
  readonly type: DesignNodeType;
  readonly name: string;
  /** The HTML element, one of `NODE_TAGS`. */
  readonly tag?: string;
  readonly style: DesignStyle;
  /** The text. Always present on a text layer. */
  readonly text?: string;
  /** The text's formatted spans. Joined, they equal `text`. */
  readonly spans?: readonly DesignSpan[];
  /** The image source. Always present on an image layer. */
  readonly src?: string;
  readonly alt?: string;
  /** Always present on a vector layer, like `paths`. */
  readonly viewBox?: string;
  readonly paths?: readonly DesignVectorPath[];
  /** Whether the layer clips the absolutely positioned layers that follow it in its frame. */
  readonly mask?: boolean;
  readonly href?: string;
  readonly link?: DesignLink;
  readonly hidden?: boolean;
  readonly locked?: boolean;
  /** Whether a frame is a main component. */
  readonly component?: boolean;
  /** The main component of an instance, as "<board id>/<node id>". */
  readonly instanceOf?: string;
  readonly variant?: Readonly<Record<string, string>>;
  readonly properties?: readonly DesignComponentProperty[];
  readonly props?: DesignProps;
  /** An instance's changes to layers of its main component, by the layer's id there. */
  readonly overrides?: Readonly<Record<string, DesignOverride>>;
  /** The token mode of a frame and everything inside it. */
  readonly mode?: string;
  /** The names of the variables that control the layer's text and visibility. */
  readonly bind?: { readonly text?: string; readonly visible?: string };
  readonly shader?: DesignShader;
  /** The child layers. Always present on a frame. */
  readonly children?: readonly DesignNode[];
}

/** A layer as agents, importers and the HTML reader produce it. Normalise it before use. */
export interface DesignNodeInput extends Partial<Omit<DesignNode, "link" | "children">> {
  readonly link?: { readonly to: string; readonly transition?: string };
  readonly children?: readonly DesignNodeInput[];
}

export interface DesignSpan {
  readonly text: string;
  readonly style?: DesignStyle;
  readonly href?: string;
}

export interface DesignVectorPath {
  readonly d: string;
  readonly fill?: string;
  readonly stroke?: string;
  readonly strokeWidth?: number;
  readonly fillRule?: "nonzero" | "evenodd";
  readonly strokeLinecap?: "butt" | "round" | "square";
  readonly strokeLinejoin?: "miter" | "round" | "bevel";
  readonly strokeDasharray?: string;
  readonly opacity?: number;
}

/** A prototype link. */
export interface DesignLink {
  /** The id of the target board, or "back" for the previously shown board. */
  readonly to: string;
  readonly transition: DesignTransition;
}

export interface DesignComponentProperty {
  readonly name: string;
  readonly type: "boolean" | "text" | "instance";
  /** The name of the layers that the property changes. */
  readonly layer: string;
  /** The components that the swap menu lists first. */
  readonly preferred?: readonly string[];
}

export type DesignProps = Readonly<Record<string, string | boolean>>;

/** The changes that an instance makes to one layer of its main component. */
export interface DesignOverride {
  readonly text?: string;
  /** False shows a layer that is hidden in the main component. */
  readonly hidden?: boolean;
  readonly src?: string;
  readonly style?: DesignStyle;
  readonly props?: DesignProps;
  /** The component that replaces a nested instance's original one. */
  readonly swap?: string;
  readonly detach?: boolean;
  /** The layers that a nested instance had when it was detached. */
  readonly detached?: DesignNode;
}

export interface DesignShader {
  readonly preset: ShaderPreset;
  /** Two to four colours as "#rrggbb". */
  readonly colors: readonly string[];
  readonly speed: number;
  readonly scale: number;
  readonly intensity: number;
}

/** The content of `design.json`. */
export interface DesignManifest {
  readonly version: 2;
  readonly name: string;
  /** The pages, of which there is at least one. */
  readonly pages: readonly DesignPage[];
}

export interface DesignPage {
  readonly id: string;
  readonly name: string;
  readonly artboards: readonly DesignArtboard[];
  /** The canvas colour behind the boards. */
  readonly background?: string;
  /** The id of the board with which Present starts. */
  readonly start?: string;
}

/** The manifest's entry for a board. The board's layers are in a separate file. Lengths are whole CSS pixels. */
export interface DesignArtboard {
  /** The board's id, which is unique across all pages. */
  readonly id: string;
  readonly name: string;
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly layoutGrid?: DesignLayoutGrid;
  readonly guides?: DesignGuides;
  readonly mode?: string;
}

export interface DesignLayoutGrid {
  readonly columns?: DesignGridBands;
  readonly rows?: DesignGridBands;
  /** The cell size of a square grid. */
  readonly square?: number;
}

export interface DesignGridBands {
  readonly count: number;
  readonly gutter: number;
  readonly margin: number;
}

/** Ruler guides in the board's own pixels: `x` holds the vertical lines, `y` the horizontal ones. */
export interface DesignGuides {
  readonly x: readonly number[];
  readonly y: readonly number[];
}
