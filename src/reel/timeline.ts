import { useEffect, useEffectEvent, useState } from "react";
import { prefersReducedMotion } from "@/lib/motion/reduced-motion";
import type { MascotState } from "@/mascot/states";

export interface ReelSceneProps {
  /** Whether the scene is animated. False shows its final frame at once. */
  readonly playing: boolean;
  /** Receives the states for the mascot that accompanies the scene. */
  readonly onCue?: (state: MascotState) => void;
  /** Called when the scene has ended, but never for a still scene. */
  readonly onEnded?: () => void;
  /** The accessible name of the scene. */
  readonly label: string;
}

/** The timing of a scene, in milliseconds from its start. */
export interface Timeline<Beat extends string> {
  readonly length: number;
  /** The beats in order; the first is at 0. A `cue` is the state that the accompanying mascot takes. */
  readonly beats: readonly { readonly at: number; readonly name: Beat; readonly cue?: MascotState }[];
}

export interface TimelinePosition<Beat extends string> {
  /** Whether the scene shows its final frame without animation. */
  readonly still: boolean;
  readonly isAt: (beat: Beat) => boolean;
  readonly hasReached: (beat: Beat) => boolean;
}

/** Plays a timeline once. To play it again, give the scene component a new key. */
export function useTimeline<Beat extends string>(
  timeline: Timeline<Beat>,
  { playing, onCue, onEnded }: Pick<ReelSceneProps, "playing" | "onCue" | "onEnded">,
): TimelinePosition<Beat> {
  const still = !playing || prefersReducedMotion();
  const [played, setPlayed] = useState(0);
  const sendCue = useEffectEvent((state: MascotState) => onCue?.(state));
  const end = useEffectEvent(() => onEnded?.());

  useEffect(() => {
    if (still) return;
    function startBeat(index: number, cue: MascotState | undefined) {
      setPlayed(index);
      if (cue) sendCue(cue);
    }
    const timers = timeline.beats.map(({ at, cue }, index) => {
      if (at > 0) return setTimeout(() => startBeat(index, cue), at);
      startBeat(index, cue);
      return undefined;
    });
    timers.push(setTimeout(() => end(), timeline.length));
    return () => timers.forEach(clearTimeout);
  }, [timeline, still]);

  const current = still ? timeline.beats.length - 1 : played;
  const indexOf = (beat: Beat) => timeline.beats.findIndex(({ name }) => name === beat);
  return {
    still,
    isAt: (beat) => current === indexOf(beat),
    hasReached: (beat) => current >= indexOf(beat),
  };
}

/**
 * Returns the part of a text that has been typed so far. Typing starts when `active` becomes true, and stops where it
 * is when `active` becomes false. The length depends on the elapsed time, so that late timers do not slow the typing
 * down.
 *
 * @param step characters per interval
 * @param interval in milliseconds
 */
export function useTypedText(text: string, active: boolean, still: boolean, step = 2, interval = 45): string {
  const [count, setCount] = useState(still ? text.length : 0);
  useEffect(() => {
    if (still) setCount(text.length);
    if (still || !active) return;
    setCount(0);
    const start = performance.now();
    const timer = setInterval(() => {
      const typed = Math.round((performance.now() - start) / interval) * step;
      setCount(Math.min(typed, text.length));
      if (typed >= text.length) clearInterval(timer);
    }, interval);
    return () => clearInterval(timer);
  }, [text, active, still, step, interval]);
  return text.slice(0, count);
}
