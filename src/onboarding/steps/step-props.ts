import type { MascotState } from "@/mascot/states";

/** The one-off motions that the welcome flow plays on its header mascot. */
export type WelcomeMotion = "arrive" | "switch" | "celebrate" | "customize" | "success" | "blink";

export interface StepProps {
  /** Continues to the next step. Also called for a step that the user skips. */
  readonly onNext: () => void;
  /** Sets the header mascot's state. */
  readonly setMascot: (state: MascotState) => void;
  readonly bump: (motion: WelcomeMotion) => void;
}
