import { memo, type PointerEvent, type Ref, useImperativeHandle, useRef, useState } from "react";
import { resolveBodyId } from "./bodies";
import type { MascotHandle } from "./flat/animate-mascot";
import { FlatMascot, type FlatMascotProps } from "./flat/flat-mascot";
import { clamp } from "./flat/paint-face";
import { type MascotState, normalizeExpression } from "./states";
import { useOneOffMotion } from "./use-one-off-motion";

/** How a mascot behaves, whoever it belongs to. */
export interface MascotBehaviour
  extends Pick<
    FlatMascotProps,
    "expression" | "gaze" | "lookAround" | "turn" | "spring" | "eyeScale" | "showMouth" | "mouthStroke"
  > {
  /** An expression state; an unknown one is idle. */
  readonly state?: string;
  /** A short motion to play once, and a counter to play the same one again. */
  readonly motion?: string;
  readonly motionKey?: number;
  /** Faces the viewer. Otherwise it looks about by itself, and less at the pointer. */
  readonly forward?: boolean;
  readonly trackPointer?: boolean;
  /** False for a still picture that plays no motion. */
  readonly animated?: boolean;
  /** The body rests, and the face lives on. Small mascots are calm by themselves unless they are at work. */
  readonly calm?: boolean;
  /** What it wears, and what it holds at work. The flat drawing shows neither. */
  readonly prop?: string | null;
  readonly activity?: string | null;
}

export interface MascotProps extends MascotBehaviour {
  readonly color: string;
  /** An unknown body is a cursor. */
  readonly bodyId?: string | null;
  readonly size?: number;
  /** Its accessible name; without one, assistive technology passes over it. */
  readonly label?: string;
  readonly ref?: Ref<MascotHandle | null>;
}

const SMALL = 48;
const AT_WORK: ReadonlySet<MascotState> = new Set([
  "thinking",
  "searching",
  "working",
  "progress",
  "loading",
  "dictating",
  "sending",
  "receiving",
  "uploading",
  "writing",
]);

/** How far the eyes follow the pointer. */
const POINTER_GAZE_STRENGTH = { forward: 1, authored: 0.25 };
const AHEAD = { x: 0, y: 0 };

/** The one way to draw a bot's character. */
export const Mascot = memo(function Mascot({
  bodyId,
  size = 44,
  state,
  motion = "none",
  motionKey = 0,
  forward = true,
  lookAround = forward ? 0 : 1,
  trackPointer = true,
  animated = true,
  calm,
  gaze = AHEAD,
  ref,
  ...look
}: MascotProps) {
  const face = useRef<MascotHandle>(null);
  useImperativeHandle<MascotHandle | null, MascotHandle | null>(ref, () => face.current);
  const ownState = normalizeExpression(state) ?? "idle";
  const isCalm = calm ?? (size < SMALL && !AT_WORK.has(ownState));
  const motionState = useOneOffMotion(face, motion, motionKey, animated);
  const [pointer, setPointer] = useState(AHEAD);
  const followsPointer = trackPointer && animated;
  if (!followsPointer && pointer !== AHEAD) setPointer(AHEAD); // it would not notice the pointer leave

  function follow({ currentTarget, clientX, clientY }: PointerEvent): void {
    const { left, top, width, height } = currentTarget.getBoundingClientRect();
    const strength = forward ? POINTER_GAZE_STRENGTH.forward : POINTER_GAZE_STRENGTH.authored;
    setPointer({
      x: clamp(((clientX - left) / width) * 2 - 1, -1, 1) * strength,
      y: clamp(((clientY - top) / height) * 2 - 1, -1, 1) * strength,
    });
  }

  return (
    <span
      className="flex w-fit flex-none"
      onPointerMove={followsPointer ? follow : undefined}
      onPointerLeave={followsPointer ? () => setPointer(AHEAD) : undefined}
    >
      <FlatMascot
        {...look}
        ref={face}
        size={size}
        bodyId={resolveBodyId(bodyId)}
        state={motionState ?? ownState}
        gaze={{ x: gaze.x + pointer.x, y: gaze.y + pointer.y }}
        lookAround={lookAround}
        paused={!animated}
        calm={isCalm && !motionState}
      />
    </span>
  );
});
