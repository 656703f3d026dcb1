import { svgPath } from "./brush";
import { parseHex } from "./rgb";
import { shadeShape } from "./shade-shape";

const SIZE = 160;

const SHAPES = {
  pompom: { puff: 40, outline: () => svgPath`M124 80A44 44 0 0 1 36 80A44 44 0 0 1 124 80Z` },
  leaf: { puff: 22, outline: () => svgPath`M80 140C20 110 26 40 80 18C134 40 140 110 80 140Z` },
};

const textures = new Map<string, HTMLCanvasElement>();

/** Returns a square image of a furry part of an accessory. */
export function furTexture(name: keyof typeof SHAPES, color: string): HTMLCanvasElement {
  const key = name + color;
  const known = textures.get(key);
  if (known) return known;

  const { outline, puff } = SHAPES[name];
  const { image } = shadeShape(
    outline(),
    { x: 0, y: 0, width: SIZE, height: SIZE },
    { pixelsPerUnit: 1, resolution: SIZE },
    {
      color: parseHex(color),
      puff,
      light: [-0.3, -0.5, 0.8],
      fur: { length: 9, density: 2.2, variation: 0.2, seed: 9 * name.length },
    },
  );
  const context = image.getContext("2d");
  if (name === "leaf" && context) {
    context.resetTransform();
    context.strokeStyle = "rgb(0 0 0 / 0.18)";
    context.lineWidth = 3;
    context.lineCap = "round";
    context.stroke(svgPath`M80 132Q84 80 80 30`);
  }
  textures.set(key, image);
  return image;
}
