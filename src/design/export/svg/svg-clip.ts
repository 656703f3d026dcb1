/* Hides the parts of a layer that its own `clip-path` or `mask-image` hides. What cannot be read hides nothing. */
import { cssWords, splitCssList } from "../../model/css-values";
import type { Box } from "../../model/geometry";
import type { RenderedLayer } from "../measure/rendered-layers";
import { borderBoxOf, roundedRectSvg } from "./rounded-box";
import { addClipPath } from "./svg-background";
import type { SvgDefinitions } from "./svg-definitions";
import { gradientPaint } from "./svg-gradient";
import { type SvgAttributes, svgElement, svgNumber } from "./svg-text";

const SHAPE = /^(inset|circle|ellipse|polygon)\((.*)\)$/;
const UNREADABLE = /(?:min|max|clamp)\(|-side|-corner/;

export function clipAttributes(rendered: RenderedLayer, definitions: SvgDefinitions): SvgAttributes {
  const shape = clipShapeSvg(rendered.look["clip-path"], rendered);
  return { "clip-path": shape && addClipPath(shape, definitions), mask: gradientMask(rendered, definitions) };
}

function clipShapeSvg(css = "", box: Box): string | undefined {
  const [, kind, inside = ""] = SHAPE.exec(css) ?? [];
  if (!kind || UNREADABLE.test(inside)) return undefined;
  const { x, y, width, height } = box;
  const pointOf = ([left, top]: readonly string[]) => ({
    x: svgNumber(x + lengthOf(left, width)),
    y: svgNumber(y + lengthOf(top, height)),
  });

  if (kind === "polygon") {
    const [rule] = /^(?:evenodd|nonzero)(?=,)/.exec(inside) ?? [];
    const points = splitCssList(inside, ",")
      .slice(rule ? 1 : 0)
      .map((point) => pointOf(cssWords(point)));
    const outline = points.map((point) => `${point.x} ${point.y}`).join("L");
    return svgElement("path", { d: `M${outline}Z`, "clip-rule": rule });
  }
  if (kind === "inset") {
    const [sides, corners] = inside.split("round");
    const [top, right = top, bottom = top, left = right] = cssWords(sides);
    const [first = "0", second = first, third = first, fourth = second] = cssWords(corners?.split("/")[0]);
    const look = {
      "border-top-left-radius": first,
      "border-top-right-radius": second,
      "border-bottom-right-radius": third,
      "border-bottom-left-radius": fourth,
    };
    const [across, down] = [lengthOf(left, width), lengthOf(top, height)];
    const inner = {
      ...{ x: x + across, y: y + down },
      width: Math.max(0, width - across - lengthOf(right, width)),
      height: Math.max(0, height - down - lengthOf(bottom, height)),
    };
    return roundedRectSvg(borderBoxOf({ ...inner, look }));
  }
  const [size, position = "50% 50%"] = inside.split("at ");
  const [across, down] = cssWords(size);
  if (!across) return undefined;
  const center = pointOf(cssWords(position));
  const radius = lengthOf(across, kind === "circle" ? Math.hypot(width, height) / Math.SQRT2 : width);
  const radii = { rx: svgNumber(radius), ry: svgNumber(kind === "circle" ? radius : lengthOf(down, height)) };
  return svgElement("ellipse", { cx: center.x, cy: center.y, ...radii });
}

/** Converts a computed length, which can be a sum such as `calc(100% - 40px)`. */
function lengthOf(css = "", whole: number): number {
  const terms = [...css.matchAll(/(-?)\s*([\d.]+)(px|%)/g)];
  return terms.reduce((sum, [, sign, number, unit]) => {
    return sum + Number(`${sign}${number}`) * (unit === "%" ? whole / 100 : 1);
  }, 0);
}

/** Writes the mask of a layer that fades out. A copied element has its mask itself. */
function gradientMask({ look, xhtml, ...box }: RenderedLayer, definitions: SvgDefinitions): string | undefined {
  const { "mask-image": image = "none", "mask-size": size = "auto" } = look;
  if (xhtml || image === "none" || size !== "auto") return undefined;
  // A CSS mask shows the layer where the mask is opaque. Programs that ignore `mask-type` show it where the mask is
  // white, so make all colours white and keep their opacity.
  const paint = gradientPaint(image.replace(/rgba?\(\d+, \d+, \d+/g, "rgba(255, 255, 255"), box, definitions);
  if (!paint || paint === "nothing") return undefined;
  const shape = roundedRectSvg(borderBoxOf({ ...box, look: {} }), paint);
  const units = { maskUnits: "userSpaceOnUse", "mask-type": "alpha" };
  return definitions.reference("mask", (id) => svgElement("mask", { id, ...units }, shape));
}
