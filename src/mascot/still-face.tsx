import { useId } from "react";
import { mascotGradient } from "./colors";

export interface StillFaceProps {
  readonly color: string;
  /** An unknown body is a cursor. */
  readonly bodyId?: string | null;
  readonly state?: string;
  readonly size?: number;
  /** Its accessible name; without one, assistive technology passes over it. */
  readonly label?: string;
}

/** A bot's body in its colour with a face that stands still. */
export function StillFace({ color, bodyId, state = "idle", size = 44, label }: StillFaceProps) {
  const gradientId = useId();
  const [light, middle, dark] = mascotGradient(color);
  const body = BODIES.get(bodyId ?? "") ?? CURSOR;
  const naming = label ? { role: "img", "aria-label": label } : { "aria-hidden": true };
  return (
    // biome-ignore lint/a11y/noSvgWithoutTitle: a title would show as a tooltip on every face
    <svg width={size} height={size} viewBox="0 0 64 64" className="block flex-none overflow-visible" {...naming}>
      <linearGradient id={gradientId} x1="1" y1="0" x2="0" y2="1">
        <stop offset="0" stopColor={light} />
        <stop offset="0.55" stopColor={middle} />
        <stop offset="1" stopColor={dark} />
      </linearGradient>
      <path d={body} fill={`url(#${gradientId})`} />
      <g
        transform={body === CURSOR ? "translate(6 4) scale(0.78)" : undefined}
        fill="#fff"
        stroke="#fff"
        strokeWidth="3"
        strokeLinecap="round"
      >
        <path d={FACES[MOODS.get(state) ?? "happy"].eyes} strokeWidth={0} />
        <path d={FACES[MOODS.get(state) ?? "happy"].lines} fill="none" />
      </g>
    </svg>
  );
}

const CURSOR =
  "M5 13C3 7.5 7.5 3 13 5l40.5 15c7 2.6 7 12-.2 14.3L41 38.2a5 5 0 0 0-3 3L34 53.3c-2.3 7.2-12 7.2-14.5.2Z";

const BODIES: ReadonlyMap<string, string> = new Map([
  ["cursor", CURSOR],
  ["blob", "M30 5c12-3 22 4 26 14 5 11 4 25-4 33-9 8-23 9-34 5C7 53 2 42 4 30 6 17 17 8 30 5Z"],
  ["circle", "M32 4a28 28 0 0 1 0 56a28 28 0 0 1 0-56Z"],
  ["squircle", "M32 4c22 0 28 6 28 28s-6 28-28 28S4 54 4 32 10 4 32 4Z"],
  ["capsule", "M26 10h12a22 22 0 0 1 0 44H26a22 22 0 0 1 0-44Z"],
  ["drop", "M29 5c1.6-2 4.4-2 6 0 6 7.5 23 18 23 33a26 23 0 0 1-52 0C6 23 23 12.5 29 5Z"],
  [
    "shield",
    "M29 5a6 6 0 0 1 6 0c6 3.5 12 4.6 18 4.8a5 5 0 0 1 5 5C58 40 51 52 35 59a7 7 0 0 1-6 0C13 52 6 40 6 14.8a5 5 0 0 1 5-5C17 9.6 23 8.5 29 5Z",
  ],
  [
    "hexagon",
    "M28 5.3a8 8 0 0 1 8 0l17 9.8a8 8 0 0 1 4 6.9v20a8 8 0 0 1-4 6.9l-17 9.8a8 8 0 0 1-8 0l-17-9.8A8 8 0 0 1 7 42V22a8 8 0 0 1 4-6.9Z",
  ],
  ["diamond", "M27 5a7 7 0 0 1 10 0l22 22a7 7 0 0 1 0 10L37 59a7 7 0 0 1-10 0L5 37a7 7 0 0 1 0-10Z"],
  [
    "star",
    "M26 8.7Q32 .5 38 8.7Q44 16.9 53.7 20.1Q63.4 23.3 57.4 31.6Q51.5 39.8 51.4 50Q51.4 60.2 41.7 57.1Q32 54 22.3 57.1Q12.6 60.2 12.6 50Q12.5 39.8 6.6 31.6Q.6 23.3 10.3 20.1Q20 16.9 26 8.7Z",
  ],
]);

type Mood = "happy" | "busy" | "asking" | "sorry" | "asleep";

/** What is drawn filled, and what as a line. */
const FACES: Readonly<Record<Mood, { readonly eyes: string; readonly lines: string }>> = {
  happy: {
    eyes: "M18.5 29a4.5 6 0 0 1 9 0a4.5 6 0 0 1-9 0ZM36.5 29a4.5 6 0 0 1 9 0a4.5 6 0 0 1-9 0Z",
    lines: "M25.5 41.5q6.5 5.5 13 0",
  },
  busy: {
    eyes: "M18 28.5q5-2.4 10 0v2.5a5 5 0 0 1-10 0ZM36 28.5q5-2.4 10 0v2.5a5 5 0 0 1-10 0Z",
    lines: "M27.5 42.5q4.5 2.6 9 0",
  },
  asking: {
    eyes: "M20 26a5 6.5 0 0 1 10 0a5 6.5 0 0 1-10 0ZM38 26a5 6.5 0 0 1 10 0a5 6.5 0 0 1-10 0Z",
    lines: "M30 41.5q4 2 8 0",
  },
  sorry: {
    eyes: "M18.5 30a4.5 4.5 0 0 1 9 0a4.5 4.5 0 0 1-9 0ZM36.5 30a4.5 4.5 0 0 1 9 0a4.5 4.5 0 0 1-9 0Z",
    lines: "M26 44q6-4 12 0",
  },
  asleep: { eyes: "", lines: "M18 31q5 4 10 0M36 31q5 4 10 0M28 42q4 2 8 0" },
};

/** Every other state looks happy. */
const MOODS: ReadonlyMap<string, Mood> = new Map([
  ["working", "busy"],
  ["thinking", "busy"],
  ["searching", "busy"],
  ["writing", "busy"],
  ["radar", "busy"],
  ["suspicious", "busy"],
  ["listening", "asking"],
  ["curious", "asking"],
  ["notifying", "asking"],
  ["surprised", "asking"],
  ["alerting", "sorry"],
  ["confused", "sorry"],
  ["sad", "sorry"],
  ["scared", "sorry"],
  ["sleeping", "asleep"],
  ["drowsy", "asleep"],
  ["powering-down", "asleep"],
]);
