import type { Shape } from "./wireframe";

export interface Theme {
  readonly background: string;
  readonly card: string;
  readonly ink: string;
  readonly muted: string;
  readonly accent: string;
  readonly radius: number;
}

/** The building blocks of wireframes, from top to bottom. */
export type Block = keyof typeof BLOCKS;

/** Draws the block at the top left of a column of this width. The lowest shape determines the block's height. */
type Draw = (width: number, theme: Theme) => readonly Shape[];

const BLOCKS = {
  title: (width, { ink }) => [bar(0, 0, width * 0.62, 26, ink), bar(0, 36, width * 0.38, 26, ink)],
  heading: (width, { ink }) => [bar(0, 0, width * 0.5, 20, ink)],
  text: (width, { muted }) => [0.94, 1, 0.7].map((part, line) => bar(0, line * 18, width * part, 8, muted)),
  mark: (_width, { accent }) => [{ x: 0, y: 0, width: 56, height: 56, color: accent, radius: 16 }],
  field: (width, { card, muted, radius }) => [
    cardShape(0, 0, width, 48, card, radius),
    bar(16, 20, width * 0.3, 8, muted),
  ],
  button(width, { accent, card, radius }) {
    const size = width > 500 ? 220 : width;
    return [cardShape(0, 0, size, 48, accent, radius), bar(size * 0.36, 20, size * 0.28, 8, card)];
  },
  link: (width, { accent }) => [bar(width * 0.3, 0, width * 0.4, 8, accent)],
  code: (width, { card, ink, radius }) =>
    cells(width, 6, 8).flatMap(({ x, size }) => [
      cardShape(x, 0, size, 56, card, radius),
      bar(x + size / 2 - 5, 22, 10, 12, ink),
    ]),
  image: (width, { accent, muted, radius }) => [
    cardShape(0, 0, width, width * 0.56, muted, radius),
    {
      x: width * 0.38,
      y: width * 0.16,
      width: width * 0.24,
      height: width * 0.24,
      color: accent,
      radius: width * 0.12,
    },
  ],
  avatar: (width, { accent, ink, muted }) => [
    { x: width / 2 - 44, y: 0, width: 88, height: 88, color: accent, radius: 44 },
    bar(width * 0.3, 104, width * 0.4, 16, ink),
    bar(width * 0.36, 130, width * 0.28, 8, muted),
  ],
  list: (width, theme) => [0, 1, 2, 3].flatMap((row) => listRow(width, row * 68, theme)),
  tiles: (width, theme) => [0, 1].flatMap((row) => cells(width, 2, 12).flatMap((cell) => tile(cell, row * 176, theme))),
  columns: (width, theme) => cells(width, 3, 20).flatMap((cell) => column(cell, theme)),
  steps: (width, { accent, muted }) =>
    cells(width, 4, 8).map(({ x, size }, step) => bar(x, 0, size, 6, step < 2 ? accent : muted)),
  chart: (width, { accent, card, radius }) => [
    cardShape(0, 0, width, 180, card, radius),
    ...cells(width - 32, 8, 10).map(({ x, size }, index) => {
      const height = [50, 84, 66, 110, 92, 132, 104, 120][index] ?? 0;
      return { x: x + 16, y: 164 - height, width: size, height, color: accent, radius: 4 };
    }),
  ],
  chat: (width, { accent, card }) =>
    [0.62, 0.5, 0.74, 0.44].map((part, index) => {
      const isOwn = index % 2 === 1;
      const size = width * part;
      return {
        x: isOwn ? width - size : 0,
        y: index * 60,
        width: size,
        height: 48,
        color: isOwn ? accent : card,
        radius: 18,
      };
    }),
  map: (width, { accent, card, muted, radius }) => [
    cardShape(0, 0, width, 300, card, radius),
    cardShape(0, 90, width, 14, muted),
    cardShape(width * 0.6, 0, 14, 300, muted),
    { x: width * 0.38, y: 150, width: 36, height: 36, color: accent, radius: 18 },
  ],
} as const satisfies Readonly<Record<string, Draw>>;

export function drawBlock(block: Block, width: number, theme: Theme): readonly Shape[] {
  return BLOCKS[block](width, theme);
}

function listRow(width: number, y: number, { accent, card, ink, muted, radius }: Theme): Shape[] {
  return [
    cardShape(0, y, width, 60, card, radius),
    { x: 12, y: y + 12, width: 36, height: 36, color: accent, radius: 10 },
    bar(62, y + 18, width * 0.4, 10, ink),
    bar(62, y + 36, width * 0.28, 8, muted),
  ];
}

function tile({ x, size }: Cell, y: number, { card, ink, muted, radius }: Theme): Shape[] {
  return [
    cardShape(x, y, size, 164, card, radius),
    cardShape(x + 10, y + 10, size - 20, 100, muted, radius / 2),
    bar(x + 10, y + 122, size * 0.6, 10, ink),
    bar(x + 10, y + 142, size * 0.3, 8, muted),
  ];
}

function column({ x, size }: Cell, { accent, card, ink, muted, radius }: Theme): Shape[] {
  return [
    cardShape(x, 0, size, 230, card, radius),
    bar(x + 20, 22, size * 0.4, 10, muted),
    bar(x + 20, 46, size * 0.5, 24, ink),
    ...[0, 1, 2].map((line) => bar(x + 20, 92 + line * 22, size * (0.7 - line * 0.08), 8, muted)),
    cardShape(x + 20, 174, size - 40, 36, accent, radius / 2),
  ];
}

interface Cell {
  readonly x: number;
  readonly size: number;
}

function cells(width: number, count: number, gap: number): readonly Cell[] {
  const size = (width - gap * (count - 1)) / count;
  return Array.from({ length: count }, (_, index) => ({ x: index * (size + gap), size }));
}

function cardShape(x: number, y: number, width: number, height: number, color: string, radius = 0): Shape {
  return { x, y, width, height, color, radius };
}

/** Returns a bar that represents a line of text. */
function bar(x: number, y: number, width: number, height: number, color: string): Shape {
  return { x, y, width, height, color, radius: height / 2 };
}
