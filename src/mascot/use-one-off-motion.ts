import { type RefObject, useEffect, useState } from "react";
import type { MascotHandle } from "./mascot-handle";
import { MASCOT_MOTIONS } from "./mascot-motions";
import type { MascotState } from "./states";

const STATE_SHOWN_MS = 1400;

/** Plays a motion whenever the motion or its key changes. Returns the motion's temporary state until it has ended. */
export function useOneOffMotion(
  face: RefObject<MascotHandle | null>,
  motion: string,
  motionKey: number,
  animated: boolean,
): MascotState | undefined {
  const [shown, setShown] = useState<{ readonly state: MascotState; readonly motionKey: number }>();

  useEffect(() => {
    const played = animated ? MASCOT_MOTIONS.get(motion) : undefined;
    if (!played) return;
    if (played.blink) face.current?.blink();
    if (played.spin) face.current?.spin(played.spin);
    if (played.state) setShown({ state: played.state, motionKey });
  }, [face, motion, motionKey, animated]);

  // This is a separate effect, so that changes of other props do not cancel or restart the timeout.
  useEffect(() => {
    if (!shown) return;
    const end = setTimeout(() => setShown(undefined), STATE_SHOWN_MS);
    return () => clearTimeout(end);
  }, [shown]);

  return shown?.state;
}
