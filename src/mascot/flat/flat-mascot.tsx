import { type Ref, useId, useImperativeHandle, useLayoutEffect, useRef } from "react";
import { BODY_FIT, MASCOT_BODIES, type MascotBodyId } from "../bodies";
import { clamp } from "../clamp";
import { mascotGradient } from "../colors";
import { FACE_BOX, FACE_CENTRE } from "../face/frames";
import { MOUTH_STROKE } from "../face/mouths";
import type { MascotHandle } from "../mascot-handle";
import type { MascotState } from "../states";
import { animateMascot, type MascotAnimation } from "./animate-mascot";
import { SUBUNITS } from "./paint-face";

export interface FlatMascotProps {
  readonly color: string;
  readonly bodyId: MascotBodyId;
  readonly state: MascotState;
  /** A fixed eye frame that overrides the state's frames. */
  readonly expression?: number;
  readonly size: number;
  /** The accessible name. Without it, the mascot is hidden from assistive technology. */
  readonly label?: string;
  /** Gaze direction, from -1 to 1 on each axis. */
  readonly gaze?: { readonly x: number; readonly y: number };
  /** How much of each expression's own gaze offset is applied, from 0 to 1. */
  readonly lookAround?: number;
  /** Rotation of the face about the vertical axis, in degrees. */
  readonly turn?: number;
  /** The speed of expression changes: a spring's angular frequency, in radians per second. */
  readonly spring?: number;
  readonly eyeScale?: number;
  readonly showMouth?: boolean;
  readonly mouthStroke?: number;
  /** Whether the mouth opens with the CSS variable `--voice-level`, from 0 to 1, which an ancestor element sets. */
  readonly speaks?: boolean;
  /** Whether the mascot is a static image. */
  readonly paused?: boolean;
  /** Whether the body stays still. The face is still animated. */
  readonly calm?: boolean;
  readonly ref?: Ref<MascotHandle>;
}

const MARGIN = 15;
const VIEW_BOX = [-MARGIN, -MARGIN, FACE_BOX + 2 * MARGIN, FACE_BOX + 2 * MARGIN].join(" ");

/** A flat SVG mascot. React renders the static shapes; `animateMascot` updates the moving ones directly in the DOM. */
export function FlatMascot({ color, bodyId, size, label, showMouth = true, speaks, ...props }: FlatMascotProps) {
  const svgRef = useMascotAnimation({ ...props, speaks });
  const id = useId();
  const [light, middle, dark] = mascotGradient(color);
  const { outline, anchor } = MASCOT_BODIES[bodyId];
  const [centreX, centreY] = [FACE_CENTRE[0] * SUBUNITS, FACE_CENTRE[1] * SUBUNITS];
  const scale = (anchor.scale * opticalScale(size)) / SUBUNITS;
  const mouthStroke = (props.mouthStroke ?? MOUTH_STROKE) * SUBUNITS;
  const naming = label ? { role: "img", "aria-label": label } : { "aria-hidden": true };
  return (
    // biome-ignore lint/a11y/noSvgWithoutTitle: a title would show as a tooltip on every mascot
    <svg
      ref={svgRef}
      width={size}
      height={size}
      viewBox={VIEW_BOX}
      data-state={props.state}
      className="block flex-none overflow-visible"
      {...naming}
    >
      <defs>
        <linearGradient id={`${id}-grad`} x1="1" y1="0" x2="0" y2="1">
          <stop offset="0" stopColor={light} />
          <stop offset="0.55" stopColor={middle} />
          <stop offset="1" stopColor={dark} />
        </linearGradient>
        <clipPath id={`${id}-clip`}>
          <path d={outline} transform={BODY_FIT} />
        </clipPath>
      </defs>
      <g data-part="trails" />
      <g data-part="body">
        <g data-part="content">
          <path d={outline} transform={BODY_FIT} fill={`url(#${id}-grad)`} />
          <g clipPath={`url(#${id}-clip)`} fill="#fff">
            <g transform={`translate(${anchor.x} ${anchor.y}) scale(${scale}) translate(${-centreX} ${-centreY})`}>
              <path data-part="leftEye" />
              <path data-part="rightEye" />
              <path
                data-part="mouth"
                visibility={showMouth ? undefined : "hidden"}
                fill="none"
                stroke="#fff"
                strokeWidth={mouthStroke}
                style={speaks ? { strokeWidth: `calc(${mouthStroke}px * (1 + 3 * var(--voice-level, 0)))` } : undefined}
                strokeLinecap="round"
              />
            </g>
          </g>
        </g>
        <path data-part="symbol" opacity="0" fill={`url(#${id}-grad)`} />
      </g>
      <g data-part="confetti" />
    </svg>
  );
}

/** Returns a scale that enlarges the face on small mascots, to keep it legible. */
function opticalScale(size: number): number {
  return clamp(1 + (44 - size) / 100, 1, 1.22);
}

type MovingProps = Omit<FlatMascotProps, "color" | "bodyId" | "size" | "label" | "showMouth">;

function useMascotAnimation({ ref, gaze, paused = false, calm = false, ...props }: MovingProps) {
  const svgRef = useRef<SVGSVGElement>(null);
  const animation = useRef<MascotAnimation>(undefined);

  useLayoutEffect(() => {
    if (!svgRef.current) return;
    const look = {
      state: props.state,
      expression: props.expression,
      gazeX: clamp(gaze?.x ?? 0, -1, 1),
      gazeY: clamp(gaze?.y ?? 0, -1, 1),
      lookAround: props.lookAround ?? 0.5,
      turn: props.turn ?? 0,
      spring: props.spring ?? 7,
      eyeScale: props.eyeScale ?? 1,
      isPaused: paused,
      isCalm: calm,
      speaks: props.speaks ?? false,
    };
    animation.current ??= animateMascot(svgRef.current, look);
    animation.current.setLook(look);
  });
  useLayoutEffect(
    () => () => {
      animation.current?.stop();
      animation.current = undefined;
    },
    [],
  );
  useImperativeHandle(
    ref,
    () => ({
      blink: () => animation.current?.blink(),
      spin: (duration) => animation.current?.spin(duration),
      setExpression: (frame) => animation.current?.setExpression(frame),
    }),
    [],
  );
  return svgRef;
}
