import type { DesignNode, DesignStyle } from "@shared/design/types";
import { fitVectorPaths } from "../../model/vector/fit-paths";
import { pathPaintAttributes } from "../../model/vector/masks";

export type Attributes = readonly (readonly [name: string, value: string | number])[];

export interface SvgElements {
  /** The attributes of the `svg` element, without its style. */
  readonly attributes: Attributes;
  readonly paths: readonly { readonly attributes: Attributes; readonly style: DesignStyle }[];
}

/** Converts a vector layer to inline SVG. */
export function svgElements(node: DesignNode): SvgElements {
  const { viewBox, stretch, paths } = fitVectorPaths(node);
  const stretched = { preserveAspectRatio: "none" };
  return {
    attributes: Object.entries({ viewBox, ...(stretch && stretched), overflow: "visible" }),
    paths: paths.map((path) => {
      const paint = Object.entries({
        ...pathPaintAttributes(path),
        "vector-effect": stretch && path.stroke ? "non-scaling-stroke" : undefined,
      }).flatMap(([name, value]) => (value === undefined ? [] : [[name, value] as const]));
      // Presentation attributes do not resolve CSS variables.
      const isVariable = ([, value]: (typeof paint)[number]) => String(value).includes("var(");
      return {
        attributes: [["d", path.d], ...paint.filter((attribute) => !isVariable(attribute))],
        style: Object.fromEntries(paint.filter(isVariable).map(([name, value]) => [name, String(value)])),
      };
    }),
  };
}
