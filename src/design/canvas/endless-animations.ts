/*
 * Rewinds endless animations, such as that of a spinning icon, for measurements. At their start, they do not move the
 * layer.
 */
import { findBoardElement } from "./measure";

function isEndless({ effect }: Animation): boolean {
  return effect?.getComputedTiming().endTime === Number.POSITIVE_INFINITY;
}

function rewind(animation: Animation): void {
  // With a negative delay, the first cycle starts before 0.
  animation.currentTime = Math.min(0, animation.effect?.getComputedTiming().delay ?? 0);
}

/** Returns the animations that move a layer: its own, and those of the layers around it. */
function endlessAnimations(layer: Element): Animation[] {
  const around = layer.parentElement?.closest("[data-node]");
  return [...layer.getAnimations().filter(isEndless), ...(around ? endlessAnimations(around) : [])];
}

/** Measures a layer as if it did not move, because its handles would otherwise move away from the pointer. */
export function measureAtRest<Result>(element: Element | undefined, measure: () => Result): Result {
  return measureRewound(element ? endlessAnimations(element) : [], measure);
}

/**
 * Measures layers as if nothing on their board moved. Dragged layers would otherwise snap to where an animation has
 * them at the moment.
 */
export function measureBoardAtRest<Result>(board: string | undefined, measure: () => Result): Result {
  const element = board === undefined ? null : findBoardElement(board);
  return measureRewound(element?.getAnimations({ subtree: true }).filter(isEndless) ?? [], measure);
}

function measureRewound<Result>(animations: readonly Animation[], measure: () => Result): Result {
  const times = animations.map((animation) => [animation, animation.currentTime] as const);
  for (const [animation] of times) rewind(animation);
  try {
    return measure();
  } finally {
    for (const [animation, time] of times) animation.currentTime = time;
  }
}

/** Pauses the animations that move a layer and rewinds them. Returns the function that resumes them. */
export function pauseEndlessAnimations(element: Element): () => void {
  const paused = endlessAnimations(element);
  for (const animation of paused) {
    animation.pause();
    rewind(animation);
  }
  return () => {
    for (const animation of paused) animation.play();
  };
}
