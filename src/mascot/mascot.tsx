import { memo, type PointerEvent, type Ref, useImperativeHandle, useRef, useState } from "react";
import { resolveBodyId } from "./bodies";
import type { MascotHandle } from "./flat/animate-mascot";
import { FlatMascot, type FlatMascotProps } from "./flat/flat-mascot";
import { clamp } from "./flat/paint-face";
import { type MascotState, normalizeExpression } from "./states";
import { useOneOffMotion } from "./use-one-off-motion";

/** The animation props shared by `Mascot` and `BotAvatar`. */
export interface MascotBehaviour
  extends Pick<
    FlatMascotProps,
    "expression" | "gaze" | "lookAround" | "turn" | "spring" | "eyeScale" | "showMouth" | "mouthStroke" | "speaks"
  > {
  /** An expression state; unknown values fall back to "idle". */
  readonly state?: string;
  /** A one-off motion to play. Change `motionKey` to replay the same one. */
  readonly motion?: string;
  readonly motionKey?: number;
  /** Faces the viewer. When false, the mascot looks around on its own and follows the pointer less. */
  readonly forward?: boolean;
  readonly trackPointer?: boolean;
  /** False renders a static image and ignores motions. */
  readonly animated?: boolean;
  /** Stops body motion; the face still animates. Defaults to true for small mascots that are not in a working state. */
  readonly calm?: boolean;
  /** The mascot's accessory, and the activity that can replace it. The flat renderer shows neither. */
  readonly prop?: string | null;
  readonly activity?: string | null;
}

export interface MascotProps extends MascotBehaviour {
  readonly color: string;
  /** Unknown values fall back to "cursor". */
  readonly bodyId?: string | null;
  readonly size?: number;
  /** The accessible name. Without it, the mascot is hidden from assistive technology. */
  readonly label?: string;
  readonly ref?: Ref<MascotHandle | null>;
}

const SMALL = 48;
const WORKING_STATES: ReadonlySet<MascotState> = new Set([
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

/** How strongly the eyes follow the pointer, with and without the `forward` prop. */
const POINTER_GAZE_STRENGTH = { forward: 1, authored: 0.25 };
const AHEAD = { x: 0, y: 0 };

/** Renders a bot's mascot. Use this instead of a specific renderer such as `FlatMascot`. */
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
  const isCalm = calm ?? (size < SMALL && !WORKING_STATES.has(ownState));
  const motionState = useOneOffMotion(face, motion, motionKey, animated);
  const [pointer, setPointer] = useState(AHEAD);
  const followsPointer = trackPointer && animated;
  if (!followsPointer && pointer !== AHEAD) setPointer(AHEAD); // no pointerleave handler is attached to reset it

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
