/**
 * Commit keys, with which controls group their commits into undo steps:
 * - Without a key, each commit is a step of its own.
 * - With a plain key, such as "opacity:card", commits with the same key form one step if made in quick succession.
 * - With a gesture key, commits with the same key always form one step.
 *
 * The state of this module applies to the whole page, because only one editor is open at a time.
 */

/**
 * How the next commit starts an undo step. "alone": no other commit joins the step. "open": later commits with the same
 * key may join it.
 */
export type UndoStepMark = "alone" | "open" | false;

const GESTURE_PREFIX = "@";

const gestureEndListeners = new Set<() => void>();
let gestureNumber = 0;
let activeGestures = 0;
let mark: UndoStepMark = false;

function gestureKey(number: number, name: string): string {
  return `${GESTURE_PREFIX}${number}:${name}`;
}

export function isGestureKey(key: string): boolean {
  return key.startsWith(GESTURE_PREFIX);
}

function nextGestureNumber(): number {
  gestureNumber += 1;
  return gestureNumber;
}

/** Returns a new gesture key. Call this once per pointer press. */
export function newGestureKey(name: string): string {
  return gestureKey(nextGestureNumber(), name);
}

/**
 * Starts a gesture. Until it ends, commits with the same key form one undo step even after long pauses, and saving is
 * throttled. The caller must call the returned function on release, cancel and unmount; repeated calls are harmless.
 */
export function beginGesture(): () => void {
  let hasEnded = false;
  activeGestures += 1;
  return () => {
    if (hasEnded) return;
    hasEnded = true;
    activeGestures -= 1;
    for (const listener of [...gestureEndListeners]) listener();
  };
}

export function isGestureActive(): boolean {
  return activeGestures > 0;
}

export function onGestureEnd(listener: () => void): () => void {
  gestureEndListeners.add(listener);
  return () => gestureEndListeners.delete(listener);
}

export function markUndoStep(open = false): void {
  mark = open ? "open" : "alone";
}

export function takeUndoStepMark(): UndoStepMark {
  const taken = mark;
  mark = false;
  return taken;
}
