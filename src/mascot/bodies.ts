/** A body outline on a 64 × 64 grid, which `BODY_FIT` maps into the face box. */
export interface MascotBody {
  readonly name: string;
  readonly outline: string;
  /** The position of the face's centre, in face-box units, and the face's scale. */
  readonly anchor: { readonly x: number; readonly y: number; readonly scale: number };
}

export const BODY_FIT = "translate(-13.73 -13.73) scale(4)";

const MIDDLE = { x: 114.3, y: 110.3, scale: 1.6 };

/** The bodies by id, in picker order. */
export const MASCOT_BODIES = {
  cursor: {
    name: "Cursor",
    outline:
      "M4.2 18A11 11 0 0 1 18 4.2L53.2 15.5A9.5 9.5 0 0 1 54.9 32.8L42.2 39.9A6 6 0 0 0 39.9 42.2L32.8 54.9A9.5 9.5 0 0 1 15.5 53.2Z",
    anchor: { x: 93, y: 91, scale: 1.38 },
  },
  blob: {
    name: "Blob",
    outline: "M31 4.5C43 2.5 53 8 57 19.5S60.5 45 52 53 27 61.5 16 57.5 2 42 4 30 18 6.7 31 4.5Z",
    anchor: { ...MIDDLE, y: 118 },
  },
  circle: {
    name: "Circle",
    outline: "M32 4a28 28 0 0 1 0 56a28 28 0 0 1 0-56Z",
    anchor: MIDDLE,
  },
  squircle: {
    name: "Squircle",
    outline: "M32 4c22 0 28 6 28 28s-6 28-28 28S4 54 4 32 10 4 32 4Z",
    anchor: MIDDLE,
  },
  capsule: {
    name: "Capsule",
    outline: "M26 9.5h12a22.5 22.5 0 0 1 0 45H26a22.5 22.5 0 0 1 0-45Z",
    anchor: MIDDLE,
  },
  drop: {
    name: "Drop",
    outline: "M27 6.2a7 7 0 0 1 10 0C44 13.5 58 24 58 37.5a26 23 0 0 1-52 0C6 24 20 13.5 27 6.2Z",
    anchor: { ...MIDDLE, y: 126 },
  },
  shield: {
    name: "Shield",
    outline:
      "M12.5 8.2C19 9.2 24 8 28.5 5.5a7 7 0 0 1 7 0C40 8 45 9.2 51.5 8.2a7 7 0 0 1 8 7C60 36 53 51 36 59a9 9 0 0 1-8 0C11 51 4 36 4.5 15.2a7 7 0 0 1 8-7Z",
    anchor: { ...MIDDLE, y: 102 },
  },
  hexagon: {
    name: "Hexagon",
    outline:
      "M26.5 3.2a11 11 0 0 1 11 0l16.7 9.6a11 11 0 0 1 5.5 9.6v19.2a11 11 0 0 1-5.5 9.6l-16.7 9.6a11 11 0 0 1-11 0L9.8 51.2a11 11 0 0 1-5.5-9.6V22.4a11 11 0 0 1 5.5-9.6Z",
    anchor: MIDDLE,
  },
  diamond: {
    name: "Diamond",
    outline:
      "M22.8 6.2a13 13 0 0 1 18.4 0l16.6 16.6a13 13 0 0 1 0 18.4L41.2 57.8a13 13 0 0 1-18.4 0L6.2 41.2a13 13 0 0 1 0-18.4Z",
    anchor: MIDDLE,
  },
  star: {
    name: "Star",
    outline:
      "M25.1 6.4a8.5 8.5 0 0 1 13.8 0l5.2 7.2a9 9 0 0 0 4.5 3.3l8.4 2.7a8.5 8.5 0 0 1 4.3 13.1l-5.2 7.2a9 9 0 0 0-1.8 5.3v8.9a8.5 8.5 0 0 1-11.1 8l-8.4-2.7a9 9 0 0 0-5.6 0l-8.4 2.7a8.5 8.5 0 0 1-11.1-8v-8.9a9 9 0 0 0-1.8-5.3l-5.2-7.2A8.5 8.5 0 0 1 7 19.6l8.4-2.7a9 9 0 0 0 4.5-3.3Z",
    anchor: { x: 114.3, y: 126, scale: 1.52 },
  },
} as const satisfies Readonly<Record<string, MascotBody>>;

export type MascotBodyId = keyof typeof MASCOT_BODIES;

/** Returns a valid body id. Unknown names fall back to "cursor". */
export function resolveBodyId(name: string | null | undefined): MascotBodyId {
  return name && isBodyId(name) ? name : "cursor";
}

function isBodyId(name: string): name is MascotBodyId {
  return Object.hasOwn(MASCOT_BODIES, name);
}
