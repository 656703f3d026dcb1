import type { MascotState } from "./states";

/** A one-off animation: a temporary state, a spin (its duration in milliseconds) or a blink. */
interface OneOffMotion {
  readonly state?: MascotState;
  readonly spin?: number;
  readonly blink?: boolean;
}

export const MASCOT_MOTIONS: ReadonlyMap<string, OneOffMotion> = new Map([
  ["arrive", { state: "spawning", spin: 900 }],
  ["switch", { state: "waking", spin: 620 }],
  ["customize", { state: "proud", blink: true }],
  ["alert", { state: "alerting" }],
  ["thinking", { state: "thinking" }],
  ["working", { state: "working" }],
  ["launch", { state: "loading" }],
  ["success", { state: "happy", blink: true }],
  ["celebrate", { state: "celebrate", spin: 700 }],
  ["blink", { blink: true }],
  ["surprise", { state: "surprised", blink: true }],
  ["failure", { state: "sad" }],
]);
