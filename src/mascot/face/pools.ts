import type { MascotState } from "../states";
import { UNEVEN_FRAMES } from "./frames";

/** The eye frames of each state. The first usable one is shown on entering the state. */
const AUTHORED_POOLS: Readonly<Record<MascotState, readonly number[]>> = {
  sleeping: [22, 13, 4],
  waking: [13],
  idle: [6, 0, 8],
  listening: [1, 10, 19],
  thinking: [17, 8, 16, 14, 5],
  searching: [20, 15, 9, 3, 12, 18],
  working: [10, 7, 16, 11],
  excited: [2, 17, 21, 3, 11],
  surprised: [21, 3],
  suspicious: [5, 14, 23],
  angry: [7, 16],
  drowsy: [22, 4, 13],
  happy: [19, 2, 11, 17],
  curious: [21, 3, 0, 15],
  confused: [8, 14, 5],
  bored: [0, 4, 22],
  proud: [2, 15, 8],
  shy: [24, 0, 13],
  sad: [22, 4, 13],
  laughing: [2, 11, 17],
  scared: [21, 3],
  playful: [2, 17, 11, 8],
  celebrate: [2, 8, 17],
  orbit: [6, 0, 8],
  radar: [6, 0, 8],
  progress: [6, 0, 8],
  spawning: [3, 0],
  humming: [6, 0, 8],
  loading: [6, 0, 8],
  dictating: [1, 10, 19],
  sending: [6, 0, 8],
  receiving: [19, 0, 8],
  uploading: [15, 9, 8],
  writing: [15, 9],
  notifying: [21, 3, 0],
  alerting: [21, 3],
  bouncing: [2, 17],
  dragging: [3, 15, 0],
  "powering-down": [22, 13],
};

/**
 * Returns the frames through which a state cycles: those with equally open eyes, or those of a fallback state if there
 * are none.
 */
export function framesOf(state: MascotState): readonly [first: number, ...others: number[]] {
  const [first, ...others] = AUTHORED_POOLS[state].filter((frame) => !UNEVEN_FRAMES.has(frame));
  if (first !== undefined) return [first, ...others];
  return framesOf(state === "suspicious" ? "searching" : "idle");
}
