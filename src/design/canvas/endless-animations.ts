/*
 * Rewinds endless animations, such as that of a spinning icon, for measurements. At their start, they do not move the
 * layer.
 */

/** Returns the animations that move a layer: its own, and those of the layers around it. */
function endlessAnimations(layer: Element): Animation[] {
  const isEndless = ({ effect }: Animation) => effect?.getComputedTiming().endTime === Number.POSITIVE_INFINITY;
  const around = layer.parentElement?.closest("[data-node]");
  return [...layer.getAnimations().filter(isEndless), ...(around ? endlessAnimations(around) : [])];
}

/** Measures a layer as if it did not move, because its handles would otherwise move away from the pointer. */
export function measureAtRest<Result>(element: Element | undefined, measure: () => Result): Result {
  const times = (element ? endlessAnimations(element) : []).map(
    (animation) => [animation, animation.currentTime] as const,
  );
  for (const [animation] of times) animation.currentTime = 0;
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
    animation.currentTime = 0;
  }
  return () => {
    for (const animation of paused) animation.play();
  };
}
