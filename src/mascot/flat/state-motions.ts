import type { MascotState } from "../states";
import type { BodyMotion } from "./body-motion";
import type { Confetti, Trails } from "./particles";
import type { SymbolShow } from "./symbols";

/** A range of delays, in milliseconds. */
export type DelayRange = readonly [shortest: number, longest: number];

/** The animation of one state. Distances are in face-box units. */
export interface StateMotion {
  readonly body: BodyMotion;
  /** The delay between expression changes. */
  readonly expression: DelayRange;
  /** The delay between blinks. Without it, the state does not blink automatically. */
  readonly blink?: DelayRange;
  readonly confetti?: Confetti;
  readonly trails?: Trails;
  readonly symbol?: SymbolShow;
}

export const STATE_MOTIONS: Readonly<Record<MascotState, StateMotion>> = {
  sleeping: { body: { pulse: [0.028, 4600], tilt: 2 }, expression: [6000, 10000] },
  waking: { body: { enter: [0.92, 700], pulse: [0.03, 2200] }, expression: [800, 800] },
  idle: { body: { pulse: [0.014, 3600] }, expression: [9000, 16000], blink: [6000, 14000] },
  listening: { body: { bob: [2, 2600], pulse: [0.012, 2600] }, expression: [2800, 5000], blink: [3000, 7000] },
  thinking: { body: { sway: [1.6, 3000], pulse: [0.01, 3000] }, expression: [2000, 3600], blink: [3500, 7000] },
  searching: { body: { bob: [3, 1400], sway: [2.2, 1400] }, expression: [1000, 1800], blink: [1600, 4000] },
  working: { body: { bob: [2.5, 900], squash: 0.22 }, expression: [1800, 3200], blink: [2800, 5500] },
  excited: {
    body: { bob: [9, 520], sway: [3, 1040], squash: 0.35 },
    expression: [1100, 2000],
    blink: [2000, 4000],
    confetti: { count: 9, period: 2000, life: 1100, origin: 72, spread: 44 },
  },
  surprised: { body: { enter: [1.14, 340], jitter: [0.8, 120] }, expression: [2500, 4000], blink: [1800, 3500] },
  suspicious: { body: { sway: [2.4, 2600], tilt: -3 }, expression: [2600, 4500], blink: [4500, 8000] },
  angry: { body: { jitter: [1.3, 95], tilt: 2 }, expression: [2200, 3800], blink: [3500, 7000] },
  drowsy: { body: { pulse: [0.026, 5000], tilt: 3 }, expression: [4000, 8000] },
  happy: { body: { bob: [5, 820], squash: 0.28 }, expression: [2500, 4500], blink: [2500, 5000] },
  curious: { body: { sway: [3.4, 1900], tilt: -4 }, expression: [1800, 3200], blink: [2500, 5500] },
  confused: {
    body: { sway: [3, 2200] },
    expression: [2200, 3800],
    blink: [2800, 5500],
    symbol: { name: "puzzled", period: 5200, hold: 1200 },
  },
  bored: { body: { pulse: [0.016, 5200], tilt: 2 }, expression: [3500, 6000], blink: [4000, 8000] },
  proud: { body: { bob: [1.6, 2400], pulse: [0.02, 2400] }, expression: [3500, 6000], blink: [3500, 7000] },
  shy: { body: { pulse: [0.016, 3000], tilt: 4 }, expression: [3000, 5500], blink: [3000, 6000] },
  sad: { body: { pulse: [0.02, 4600], tilt: 3 }, expression: [4000, 7000], blink: [4000, 8000] },
  laughing: {
    body: { bob: [7, 430], squash: 0.4 },
    expression: [1200, 2400],
    blink: [2500, 5000],
    confetti: { count: 7, period: 2400, life: 1000, origin: 70, spread: 38 },
  },
  scared: { body: { jitter: [2.2, 75] }, expression: [900, 1800], blink: [1200, 3000] },
  playful: { body: { bob: [6, 620], sway: [5, 1240], squash: 0.3 }, expression: [1500, 3000], blink: [2000, 4500] },
  celebrate: {
    body: { bob: [10, 480], sway: [4, 960], squash: 0.35 },
    expression: [1400, 2600],
    blink: [2200, 4500],
    confetti: { count: 16, period: 1500, life: 1300, origin: 74, spread: 54 },
  },
  orbit: {
    body: { circle: [6, 3200] },
    expression: [4000, 8000],
    trails: { count: 3, period: 2600, radius: 128 },
  },
  radar: {
    body: { sway: [6, 2400], pulse: [0.012, 2400] },
    expression: [4000, 8000],
    trails: { count: 2, period: 2000, radius: 132 },
  },
  progress: {
    body: { pulse: [0.022, 1600] },
    expression: [4000, 8000],
    trails: { count: 3, period: 1800, radius: 124 },
  },
  spawning: { body: { enter: [0.02, 820], pulse: [0.014, 3600] }, expression: [1200, 1200] },
  humming: { body: { pulse: [0.016, 2800] }, expression: [5000, 9000], blink: [4000, 8000] },
  loading: {
    body: { sway: [2.2, 1500], pulse: [0.012, 1500] },
    expression: [6000, 10000],
    trails: { count: 2, period: 2200, radius: 126 },
  },
  dictating: { body: { bob: [2, 2000] }, expression: [4000, 8000] },
  sending: { body: { bob: [3, 900] }, expression: [4000, 8000], trails: { count: 2, period: 1500, radius: 120 } },
  receiving: { body: { bob: [3, 900] }, expression: [4000, 8000], trails: { count: 2, period: 1500, radius: 120 } },
  uploading: { body: { bob: [3, 1000] }, expression: [4000, 8000], trails: { count: 2, period: 1700, radius: 122 } },
  writing: { body: { bob: [1.6, 1100] }, expression: [4000, 8000] },
  notifying: {
    body: { bob: [4, 700], sway: [2.5, 700] },
    expression: [1500, 2600],
    blink: [2000, 4000],
    symbol: { name: "attention", period: 4200, hold: 900 },
  },
  alerting: {
    body: { jitter: [2.6, 85] },
    expression: [2000, 3600],
    symbol: { name: "attention", period: 2600, hold: 1100 },
  },
  bouncing: { body: { bob: [12, 560], squash: 0.45 }, expression: [3000, 6000] },
  dragging: { body: { tilt: -6, sway: [2, 900] }, expression: [1600, 3000], blink: [2200, 4500] },
  "powering-down": { body: { settle: 0.05, tilt: 4 }, expression: [6000, 9000] },
};
