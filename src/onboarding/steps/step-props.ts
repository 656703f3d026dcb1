import type { MascotState } from "@/mascot/states";

/** The one-off motions that the welcome flow plays on its header mascot. */
export type WelcomeMotion = "arrive" | "switch" | "celebrate" | "customize" | "success" | "blink";

/** What every step of the welcome flow receives. */
export interface StepProps {
  /** Moves on to the next step; also for a step that the user skips. */
  readonly onNext: () => void;
  /** Sets the header mascot's state. */
  readonly setMascot: (state: MascotState) => void;
  readonly bump: (motion: WelcomeMotion) => void;
}
