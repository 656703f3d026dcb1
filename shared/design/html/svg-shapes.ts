import type { Attributes } from "./tokenizer";

/** Converts an SVG shape element to path data; returns "" if the element has no visible shape. */
export function shapeData(element: string, attributes: Attributes): string {
  const numericAttribute = (name: string) => leadingNumber(attributes.get(name)) ?? 0;
  switch (element) {
    case "path":
      return attributes.get("d") ?? "";
    case "rect": {
      const [rx, ry] = [leadingNumber(attributes.get("rx")), leadingNumber(attributes.get("ry"))];
      return rectData(
        numericAttribute("x"),
        numericAttribute("y"),
        numericAttribute("width"),
        numericAttribute("height"),
        [rx ?? ry ?? 0, ry ?? rx ?? 0],
      );
    }
    case "circle":
      return ellipseData(numericAttribute("cx"), numericAttribute("cy"), numericAttribute("r"), numericAttribute("r"));
    case "ellipse":
      return ellipseData(
        numericAttribute("cx"),
        numericAttribute("cy"),
        numericAttribute("rx"),
        numericAttribute("ry"),
      );
    case "line":
      return `M${numericAttribute("x1")} ${numericAttribute("y1")}L${numericAttribute("x2")} ${numericAttribute("y2")}`;
    case "polyline":
      return polylineData(attributes.get("points"), "");
    case "polygon":
      return polylineData(attributes.get("points"), "Z");
    default:
      return "";
  }
}

/** Parses the number at the start of an attribute value, ignoring its unit. */
export function leadingNumber(text = ""): number | undefined {
  const value = Number.parseFloat(text);
  return Number.isFinite(value) ? value : undefined;
}

function rectData(x: number, y: number, width: number, height: number, radii: readonly [number, number]): string {
  if (width <= 0 || height <= 0) return "";
  const [right, bottom] = [x + width, y + height];
  const [rx, ry] = [Math.min(radii[0], width / 2), Math.min(radii[1], height / 2)];
  if (rx <= 0 || ry <= 0) return `M${x} ${y}H${right}V${bottom}H${x}Z`;
  const corner = `A${rx} ${ry} 0 0 1`;
  return [
    `M${x + rx} ${y}`,
    `H${right - rx}${corner} ${right} ${y + ry}`,
    `V${bottom - ry}${corner} ${right - rx} ${bottom}`,
    `H${x + rx}${corner} ${x} ${bottom - ry}`,
    `V${y + ry}${corner} ${x + rx} ${y}Z`,
  ].join("");
}

function ellipseData(cx: number, cy: number, rx: number, ry: number): string {
  if (rx <= 0 || ry <= 0) return "";
  const half = `A${rx} ${ry} 0 1 0`;
  return `M${cx - rx} ${cy}${half} ${cx + rx} ${cy}${half} ${cx - rx} ${cy}Z`;
}

function polylineData(points: string | undefined, closing: string): string {
  const numbers = (points?.match(/[^\s,]+/g) ?? []).map(Number).filter(Number.isFinite);
  const pairs = numbers.flatMap((y, index) => (index % 2 === 1 ? [`${numbers[index - 1]} ${y}`] : []));
  return pairs.length < 2 ? "" : `M${pairs.join("L")}${closing}`;
}
