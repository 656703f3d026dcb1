import { memo, type PointerEvent, type Ref, useImperativeHandle, useRef, useState } from "react";
import { useReducedMotion } from "@/lib/motion/reduced-motion";
import type { MascotLook } from "./appearance";
import { resolveBodyId } from "./bodies";
import type { BotActivity } from "./bot-activity";
import { clamp } from "./clamp";
import { FlatMascot, type FlatMascotProps } from "./flat/flat-mascot";
import type { MascotHandle } from "./mascot-handle";
import type { LipSync } from "./plush/plush-look";
import { normalizeExpression, WORKING_STATES } from "./states";
import { useOneOffMotion } from "./use-one-off-motion";
import { usePlushMascot } from "./use-plush-mascot";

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
  /** Whether the mascot faces the viewer. If false, it looks around on its own and follows the pointer less. */
  readonly forward?: boolean;
  readonly trackPointer?: boolean;
  /**
   * Whether the mascot moves. False renders a static image and ignores motions, as reduced motion does for every
   * mascot.
   */
  readonly animated?: boolean;
  /** Stops body motion; the face still animates. Defaults to true for small mascots that are not in a working state. */
  readonly calm?: boolean;
  /** The accessory of a plush mascot; by default, one derived from the seed. */
  readonly prop?: string | null;
  /** The activity of a busy bot. A plush mascot then holds a matching tool. */
  readonly activity?: BotActivity | null;
  /** The voice level that moves a plush mascot's mouth. */
  readonly lipSync?: LipSync;
}

export interface MascotProps extends MascotBehaviour {
  readonly color: string;
  /** The rendering style; defaults to "flat". */
  readonly look?: MascotLook;
  /** Determines a plush mascot's default accessory and favourite reactions. */
  readonly seed?: string;
  /** The body's id. Unknown values fall back to "cursor". */
  readonly bodyId?: string | null;
  readonly size?: number;
  /** The accessible name. Without it, the mascot is hidden from assistive technology. */
  readonly label?: string;
  readonly ref?: Ref<MascotHandle | null>;
}

const SMALL = 48;
/** How strongly the eyes follow the pointer, with and without the `forward` prop. */
const POINTER_GAZE_STRENGTH = { forward: 1, authored: 0.25 };
const AHEAD = { x: 0, y: 0 };

/** Renders a bot's mascot. Use this instead of a specific renderer such as `FlatMascot`. */
export const Mascot = memo(function Mascot({
  look = "flat",
  seed,
  prop,
  activity,
  lipSync,
  bodyId,
  size = 44,
  state,
  motion = "none",
  motionKey = 0,
  forward = true,
  lookAround = forward ? 0 : 1,
  trackPointer = true,
  animated: isAnimationWanted = true,
  speaks,
  calm,
  gaze = AHEAD,
  ref,
  ...flat
}: MascotProps) {
  const face = useRef<MascotHandle>(null);
  useImperativeHandle<MascotHandle | null, MascotHandle | null>(ref, () => face.current);
  const isMotionReduced = useReducedMotion();
  const animated = isAnimationWanted && !isMotionReduced;
  const givenState = normalizeExpression(state) ?? "idle";
  // With reduced motion, all working states look the same; otherwise the still face would change with every tool that
  // the bot uses.
  const ownState = isMotionReduced && WORKING_STATES.has(givenState) ? "working" : givenState;
  const isCalm = calm ?? (size < SMALL && !WORKING_STATES.has(ownState));
  const motionState = useOneOffMotion(face, motion, motionKey, animated);
  const [pointer, setPointer] = useState(AHEAD);
  const PlushMascot = usePlushMascot(look === "plush");
  const followsPointer = trackPointer && animated && !PlushMascot;
  if (!followsPointer && pointer !== AHEAD) setPointer(AHEAD); // no other code resets the position then

  function followPointer({ currentTarget, clientX, clientY }: PointerEvent): void {
    const { left, top, width, height } = currentTarget.getBoundingClientRect();
    const strength = forward ? POINTER_GAZE_STRENGTH.forward : POINTER_GAZE_STRENGTH.authored;
    setPointer({
      x: clamp(((clientX - left) / width) * 2 - 1, -1, 1) * strength,
      y: clamp(((clientY - top) / height) * 2 - 1, -1, 1) * strength,
    });
  }

  if (PlushMascot) {
    return (
      <PlushMascot
        ref={face}
        color={flat.color}
        bodyId={resolveBodyId(bodyId)}
        state={motionState ?? ownState}
        expression={flat.expression}
        size={size}
        label={flat.label}
        seed={seed ?? [flat.label, flat.color, bodyId].join("|")}
        prop={prop}
        activity={motionState || isMotionReduced ? null : activity}
        trackPointer={trackPointer}
        animated={animated}
        calm={isCalm && !motionState}
        lipSync={lipSync}
      />
    );
  }
  return (
    <span
      className="flex w-fit flex-none"
      onPointerMove={followsPointer ? followPointer : undefined}
      onPointerLeave={followsPointer ? () => setPointer(AHEAD) : undefined}
    >
      <FlatMascot
        {...flat}
        speaks={speaks && animated}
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
