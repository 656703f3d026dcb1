import type { MascotEyes } from "../appearance";
import type { MascotBodyId } from "../bodies";
import type { Expression } from "../face/expression";
import type { MascotState } from "../states";
import type { BodyPose } from "./body-pose";
import type { Speech } from "./plush-face";

/** The level of a voice, from 0 to 1. It changes many times a second, so it is read on every frame. */
export interface LipSync {
  readonly current: number;
}

/** What a plush mascot is asked to show. */
export interface PlushLook {
  readonly body: MascotBodyId;
  readonly color: string;
  readonly prop: string;
  readonly state: MascotState;
  /** A fixed eye frame that overrides the state's frames. */
  readonly expression?: number;
  readonly eyes: MascotEyes;
  /** Determines the mascot's favourite reactions. */
  readonly seed: string;
  readonly tracksPointer: boolean;
  /** Allows fewer frames per second, whatever the state. */
  readonly isCalm: boolean;
  /** Shows one fixed pose. */
  readonly isStill: boolean;
  readonly lipSync?: LipSync;
}

/** A plush mascot at one moment. */
export interface PlushFigure {
  readonly pose: BodyPose;
  /** The size of the whole body; 1 except while it pops up. */
  readonly size: number;
  /** The angles of both arms, in degrees. */
  readonly arms: readonly [left: number, right: number];
  readonly expression: Expression;
  /** How far the eyes are open, from 0 to 1. */
  readonly openness: number;
  readonly speech?: Speech;
  /** The time by which accessories and symbols move, in seconds. */
  readonly phase: number;
  /** How far dangling parts are behind the body's movement. */
  readonly lag: number;
  /** How far the accessory is raised, from 0 to 1. */
  readonly raised: number;
  readonly accessoryOpacity: number;
}
