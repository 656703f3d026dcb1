import type { MascotState } from "../states";
import type { FloatingShape } from "./plush-particles";

/** The changes that a reaction makes to a body's pose at one moment. Scales default to 1 and shifts to 0. */
export interface ReactionPose {
  readonly x?: number;
  readonly y?: number;
  readonly turn?: number;
  readonly scaleX?: number;
  readonly scaleY?: number;
  /** The scale of the whole body. */
  readonly size?: number;
  /** The angles of the arms in degrees, which replace those of the state. */
  readonly arms?: readonly [left: number, right: number];
}

interface Reaction {
  readonly durationMs: number;
  /** The particles that the reaction emits, with the probability per frame. */
  readonly emits?: readonly [shape: FloatingShape, chance: number];
  /** The expression that the mascot has during the reaction. */
  readonly mood?: MascotState;
  /** Returns the pose at a moment of the reaction; `progress` runs from 0 to 1. */
  readonly pose: (progress: number) => ReactionPose;
}

const { min, PI, sin } = Math;

/** The reactions to a poke. Do not reorder them: a bot's favourites are picked by index. */
export const REACTION_NAMES = ["boing", "wiggle", "wave", "giggle", "jelly", "hop"] as const;

/** "pop" is not a reaction to a poke, but shows that the mascot is surprised. */
export type ReactionName = (typeof REACTION_NAMES)[number] | "pop";

export const REACTIONS: Readonly<Record<ReactionName, Reaction>> = {
  pop: { durationMs: 520, pose: (progress) => ({ size: 0.35 + 0.65 * easeOutBack(progress) }) },
  boing: { durationMs: 950, emits: ["sparkle", 0.05], mood: "excited", pose: jumpPose },
  wiggle: {
    durationMs: 1000,
    emits: ["note", 0.1],
    mood: "happy",
    pose(progress) {
      const fading = 1 - progress;
      const swing = sin(7 * PI * progress);
      return {
        x: 5 * swing * fading,
        turn: 10 * swing * fading,
        scaleY: 1 + 0.03 * sin(14 * PI * progress) * fading,
        arms: [55 + 25 * swing, 55 - 25 * swing],
      };
    },
  },
  wave: {
    durationMs: 1300,
    emits: ["sparkle", 0.12],
    mood: "happy",
    pose(progress) {
      const reach = sin(PI * min(1.15 * progress, 1));
      return { y: -4 * reach, turn: -4 * reach, arms: [4, (118 + 26 * sin(8 * PI * progress)) * reach] };
    },
  },
  giggle: {
    durationMs: 950,
    emits: ["heart", 0.14],
    mood: "laughing",
    pose(progress) {
      const fading = 1 - 0.6 * progress;
      return {
        x: 1.6 * sin(90 * progress) * fading,
        turn: 3 * sin(20 * progress),
        scaleX: 1 - 0.03 * sin(60 * progress) * fading,
        scaleY: 1 + 0.04 * sin(60 * progress) * fading,
        arms: [22 + 10 * sin(50 * progress), 22 + 10 * sin(50 * progress + 1)],
      };
    },
  },
  jelly: {
    durationMs: 900,
    mood: "playful",
    pose(progress) {
      const fading = (1 - progress) ** 1.5;
      const wobble = sin(6 * PI * progress) * fading;
      return { scaleX: 1 + 0.14 * wobble, scaleY: 1 - 0.14 * wobble, arms: [30 * fading, 30 * fading] };
    },
  },
  hop: {
    durationMs: 1100,
    emits: ["sparkle", 0.07],
    mood: "happy",
    pose(progress) {
      const hop = Math.trunc(3 * progress);
      const part = (3 * progress) % 1;
      const lift = sin(PI * part);
      return {
        y: -12 * lift * (1 - 0.4 * progress),
        turn: (hop === 1 ? -6 : 6) * lift,
        scaleX: part > 0.85 ? 1.05 : 1,
        scaleY: part > 0.85 ? 0.94 : 1,
        arms: [40 * lift, 40 * lift],
      };
    },
  },
};

/**
 * Picks a reaction to a poke. Each bot has a favourite and a second favourite. `random` returns a number from 0 to 1.
 */
export function pickReaction(seedHash: number, random: () => number): ReactionName {
  const chance = random();
  const index =
    chance < 0.65 ? seedHash : chance < 0.85 ? seedHash >>> 7 : Math.trunc(random() * REACTION_NAMES.length);
  return REACTION_NAMES[index % REACTION_NAMES.length] ?? "boing";
}

/** Returns the pose of a jump: the mascot crouches, jumps, lands and wobbles. */
function jumpPose(progress: number): ReactionPose {
  if (progress < 0.16) {
    const crouch = sin((PI / 2) * (progress / 0.16));
    return { scaleX: 1 + 0.11 * crouch, scaleY: 1 - 0.15 * crouch, arms: [-10, -10] };
  }
  if (progress < 0.58) {
    const flight = (progress - 0.16) / 0.42;
    const stretch = 1 - flight;
    return { y: -30 * sin(PI * flight), scaleX: 1 - 0.07 * stretch, scaleY: 1 + 0.1 * stretch, arms: [75, 75] };
  }
  if (progress < 0.72) {
    const squash = sin((PI * (progress - 0.58)) / 0.14);
    return { scaleX: 1 + 0.1 * squash, scaleY: 1 - 0.14 * squash };
  }
  const rest = (progress - 0.72) / 0.28;
  const wobble = sin(3 * PI * rest) * (1 - rest);
  return { scaleX: 1 - 0.04 * wobble, scaleY: 1 + 0.05 * wobble };
}

/** An easing function that slightly overshoots 1 before it ends at 1. */
function easeOutBack(progress: number): number {
  return 1 + 2.7 * (progress - 1) ** 3 + 1.7 * (progress - 1) ** 2;
}
