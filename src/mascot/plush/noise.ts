/** Returns a seeded pseudo-random number generator. Equal seeds give equal fur. */
export function xorshift32(seed: number): () => number {
  let state = seed >>> 0 || 1;
  return () => {
    state ^= state << 13;
    state ^= state >>> 17;
    state ^= state << 5;
    return (state >>> 0) / 2 ** 32;
  };
}

/** Returns smooth two-dimensional noise from 0 to 1. It varies over a distance of about 1. */
export function valueNoise(x: number, y: number): number {
  const [column, row] = [Math.floor(x), Math.floor(y)];
  const [across, down] = [smoothstep(x - column), smoothstep(y - row)];
  const above = interpolate(latticeValue(column, row), latticeValue(column + 1, row), across);
  const below = interpolate(latticeValue(column, row + 1), latticeValue(column + 1, row + 1), across);
  return interpolate(above, below, down);
}

function latticeValue(column: number, row: number): number {
  const hash = 374761393 * column + 668265263 * row;
  const mixed = (hash ^ (hash >>> 13)) * 1274126177;
  return ((mixed ^ (mixed >>> 16)) >>> 0) / 2 ** 32;
}

function smoothstep(fraction: number): number {
  return fraction * fraction * (3 - 2 * fraction);
}

function interpolate(from: number, to: number, fraction: number): number {
  return from + (to - from) * fraction;
}
