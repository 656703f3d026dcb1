/** A finite substitute for infinity, because the difference of two infinities is NaN. */
const FAR = 1e20;

/**
 * Returns the exact Euclidean distance of each pixel to the nearest pixel outside the mask (Felzenszwalb and
 * Huttenlocher's algorithm). Pixels outside have the distance 0.
 */
export function distanceTransform(mask: Uint8Array, width: number, height: number): Float64Array {
  const squared = Float64Array.from(mask, (inside) => (inside ? FAR : 0));
  const transform = createLineTransform(Math.max(width, height));
  for (let x = 0; x < width; x++) transform(squared, x, width, height);
  for (let y = 0; y < height; y++) transform(squared, y * width, 1, width);
  return squared.map(Math.sqrt);
}

/**
 * Returns a function that transforms one row or column in place. The result is the lower envelope of the parabolas that
 * stand on each pixel. All calls share the buffers.
 */
function createLineTransform(maxLength: number) {
  const heights = new Float64Array(maxLength);
  const vertices = new Int32Array(maxLength);
  const boundaries = new Float64Array(maxLength + 1);

  return (values: Float64Array, start: number, step: number, length: number): void => {
    for (let index = 0; index < length; index++) heights[index] = values[start + index * step] ?? 0;
    const intersection = (a: number, b: number) =>
      ((heights[a] ?? 0) + a * a - ((heights[b] ?? 0) + b * b)) / (2 * a - 2 * b);

    let last = 0;
    vertices[0] = 0;
    boundaries[0] = -FAR;
    boundaries[1] = FAR;
    for (let index = 1; index < length; index++) {
      let crossing = intersection(index, vertices[last] ?? 0);
      while (crossing <= (boundaries[last] ?? 0)) {
        last -= 1;
        crossing = intersection(index, vertices[last] ?? 0);
      }
      last += 1;
      vertices[last] = index;
      boundaries[last] = crossing;
      boundaries[last + 1] = FAR;
    }

    let segment = 0;
    for (let index = 0; index < length; index++) {
      while ((boundaries[segment + 1] ?? FAR) < index) segment += 1;
      const vertex = vertices[segment] ?? 0;
      values[start + index * step] = (index - vertex) ** 2 + (heights[vertex] ?? 0);
    }
  };
}
