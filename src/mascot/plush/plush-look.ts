import type { MascotEyes } from "../appearance";
import type { MascotBodyId } from "../bodies";
import type { Expression } from "../face/expression";
import type { MascotState } from "../states";
import type { BodyPose } from "./body-pose";
import type { Speech } from "./plush-face";

/**
 * The level of a voice, from 0 to 1. It changes many times a second, so it is read in every frame instead of being a
 * prop.
 */
export interface LipSync {
  readonly current: number;
}

/** The appearance that a plush mascot's props request. */
export interface PlushLook {
  readonly body: MascotBodyId;
  readonly color: string;
  readonly prop: string;
  readonly state: MascotState;
  /** A fixed eye frame that overrides the state's frames. */
  readonly expression?: number;
  readonly eyes: MascotEyes;
  /** Determines the bot's favourite reactions. */
  readonly seed: string;
  readonly tracksPointer: boolean;
  /** Whether the mascot may be drawn with fewer frames per second, regardless of its state. */
  readonly isCalm: boolean;
  /** Whether the mascot shows one fixed pose. */
  readonly isStill: boolean;
  readonly lipSync?: LipSync;
}

/** The complete pose of a plush mascot at one moment. */
export interface PlushFigure {
  readonly pose: BodyPose;
  /** The scale of the whole body; 1 except while the mascot pops up. */
  readonly size: number;
  /** The angles of both arms, in degrees. */
  readonly arms: readonly [left: number, right: number];
  readonly expression: Expression;
  /** How far the eyes are open, from 0 to 1. */
  readonly openness: number;
  readonly speech?: Speech;
  /** The animation time of accessories and symbols, in seconds. */
  readonly phase: number;
  /** How far dangling parts lag behind the body's movement. */
  readonly lag: number;
  /** How far the accessory is raised, from 0 to 1. */
  readonly raised: number;
  readonly accessoryOpacity: number;
}
