import { type Ref, useImperativeHandle, useLayoutEffect, useRef } from "react";
import { ACTIVITY_LOOKS, defaultMascotProp } from "../accessories";
import { useMascotEyes } from "../appearance";
import type { MascotBodyId } from "../bodies";
import type { BotActivity } from "../bot-activity";
import type { MascotHandle } from "../mascot-handle";
import type { MascotState } from "../states";
import type { LipSync, PlushLook } from "./plush-look";
import { animatePlush } from "./plush-loop";
import { createPlushRenderer, type PlushRenderer } from "./plush-renderer";

export interface PlushMascotProps {
  readonly color: string;
  readonly bodyId: MascotBodyId;
  readonly state: MascotState;
  /** A fixed eye frame that overrides the state's frames. */
  readonly expression?: number;
  readonly size: number;
  /** The accessible name. Without it, the mascot is hidden from assistive technology. */
  readonly label?: string;
  /** Determines the mascot's default accessory and favourite reactions. */
  readonly seed: string;
  /** The bot's own accessory. If it is null or undefined, the seed determines one. */
  readonly prop?: string | null;
  /** The activity of a busy bot. The mascot then holds a matching tool. */
  readonly activity?: BotActivity | null;
  readonly trackPointer: boolean;
  /** Whether the mascot moves. False shows one fixed pose. */
  readonly animated: boolean;
  /** Whether the mascot may be drawn with fewer frames per second. */
  readonly calm: boolean;
  readonly lipSync?: LipSync;
  readonly ref?: Ref<MascotHandle>;
}

/** A soft, furry mascot on a canvas. Import this module on demand, because most users have flat mascots. */
export function PlushMascot({ size, label, ref, ...props }: PlushMascotProps) {
  const canvasRef = useRef<HTMLCanvasElement>(null);
  const rendererRef = useRef<PlushRenderer>(undefined);
  const activityLook = props.activity ? ACTIVITY_LOOKS[props.activity] : undefined;
  const look: PlushLook = {
    body: props.bodyId,
    color: props.color,
    prop: activityLook?.prop ?? (props.prop || defaultMascotProp(props.seed)),
    state: activityLook?.state ?? props.state,
    expression: props.expression,
    eyes: useMascotEyes(),
    seed: props.seed,
    tracksPointer: props.trackPointer,
    isCalm: props.calm && !activityLook,
    isStill: !props.animated,
    lipSync: props.lipSync,
  };
  const firstLook = useRef(look);

  useLayoutEffect(() => {
    if (!canvasRef.current) return undefined;
    rendererRef.current = createPlushRenderer(canvasRef.current, size, firstLook.current);
    return animatePlush(canvasRef.current, rendererRef.current);
  }, [size]);
  useLayoutEffect(() => rendererRef.current?.setLook(look));
  useImperativeHandle(
    ref,
    () => ({
      blink: () => rendererRef.current?.blink(),
      spin: () => rendererRef.current?.react(),
      react: (name) => rendererRef.current?.react(name),
      setExpression: (frame) => rendererRef.current?.setExpression(frame),
    }),
    [],
  );
  const naming = label ? { role: "img", "aria-label": label } : { "aria-hidden": true };
  return (
    <canvas
      ref={canvasRef}
      data-state={look.state}
      data-prop={look.prop}
      className="block flex-none"
      style={{ width: size, height: size }}
      {...naming}
    />
  );
}
