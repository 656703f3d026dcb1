import type { ReactionName } from "./plush/reactions";

/** Imperative controls of a mascot, whichever renderer shows it. */
export interface MascotHandle {
  blink(): void;
  /** Spins a flat mascot's face once around its body, in `duration` milliseconds. A plush mascot reacts instead. */
  spin(duration?: number): void;
  /** Shows an eye frame until the next expression change. */
  setExpression(frame: number): void;
  /** Plays a short reaction; without a name, one of the bot's favourites. Only plush mascots support this. */
  react?(name?: ReactionName): void;
}
