import type { MascotState } from "@/mascot/states";
import type { BodyGeometry } from "../body-geometry";
import type { Brush } from "../brush";
import type { FacePlaces } from "../plush-face";

/** The state of a mascot in one frame, as far as its accessory needs it to be placed and animated. */
export interface Wearer {
  readonly brush: Brush;
  readonly body: BodyGeometry;
  /** The bot's colour name. */
  readonly color: string;
  readonly state: MascotState;
  /** The animation time, in seconds. */
  readonly phase: number;
  /** How far dangling parts lag behind the body's movement. */
  readonly lag: number;
  /** The angles of the left and the right arm, in degrees. */
  readonly arms: readonly [left: number, right: number];
  /** How far the accessory is raised, from 0 to 1; see `Accessory.raisedIn`. */
  readonly raised: number;
}

export interface FacingWearer extends Wearer {
  readonly face: FacePlaces;
}

/** An accessory's drawing functions, one for each layer from back to front. */
export interface Accessory {
  readonly drawBehindBody?: (wearer: Wearer) => void;
  readonly drawBehindFace?: (wearer: Wearer) => void;
  readonly drawBehindArms?: (wearer: FacingWearer) => void;
  readonly drawInFront?: (wearer: FacingWearer) => void;
  /** The states in which the mascot lifts the accessory to its face. */
  readonly raisedIn?: readonly MascotState[];
  /** How much larger the right eye appears while the accessory is raised, as a fraction. */
  readonly magnifies?: number;
}
