import { type BrowserInputEvent, clampWheel } from "./input-event";

/**
 * Delivers input events one at a time and in order. On a slow connection, pointer moves and scrolling are merged and
 * dropped before clicks and keys. If even clicks and keys pile up, the queue stops and delivers only releases, so that
 * nothing stays pressed.
 */
export interface BrowserInputQueue {
  enqueue(event: BrowserInputEvent): void;
  /** Drops waiting moves, and resolves when all other events are delivered. */
  drain(): Promise<void>;
  /** Drops all waiting events and lets a stopped queue run again. */
  clear(): void;
  isStopped(): boolean;
}

const INPUT_QUEUE_LIMIT = 32;
const TOO_SLOW =
  "Browser input stopped because the connection is too slow. Release control and reconnect before typing again.";

export function createBrowserInputQueue(
  send: (event: BrowserInputEvent) => Promise<unknown>,
  onStop: (error: unknown) => void,
): BrowserInputQueue {
  let waiting: BrowserInputEvent[] = [];
  let generation = 0;
  let isStopped = false;
  let delivery: Promise<void> | undefined;

  function stopWithError(error: unknown): void {
    waiting = waiting.filter(isRelease);
    if (isStopped) return;
    isStopped = true;
    onStop(error);
  }

  async function deliverWaiting(own: number): Promise<void> {
    for (let event = waiting.shift(); event; event = own === generation ? waiting.shift() : undefined) {
      try {
        await send(event);
      } catch (error) {
        if (own === generation) stopWithError(error);
      }
    }
  }

  function startDelivery(): void {
    if (delivery || waiting.length === 0) return;
    delivery = deliverWaiting(generation).then(() => {
      delivery = undefined;
      startDelivery();
    });
  }

  /** Makes room for an event in a full queue. Returns false if the event itself must be dropped. */
  function makeRoomFor(event: BrowserInputEvent): boolean {
    if (waiting.length < INPUT_QUEUE_LIMIT) return true;
    if (isMotion(event)) return false;
    const motion = waiting.findIndex(isMotion);
    if (motion >= 0) {
      waiting.splice(motion, 1);
      return true;
    }
    stopWithError(new Error(TOO_SLOW));
    return isRelease(event) && waiting.length < INPUT_QUEUE_LIMIT;
  }

  return {
    enqueue(event) {
      if (isStopped && !isRelease(event)) return;
      const merged = mergeMotion(waiting.at(-1), event);
      if (merged) waiting[waiting.length - 1] = merged;
      else if (makeRoomFor(event)) waiting.push(event);
      startDelivery();
    },
    async drain() {
      waiting = waiting.filter((event) => !isMotion(event));
      for (startDelivery(); delivery; startDelivery()) await delivery;
    },
    clear() {
      generation++;
      waiting = [];
      isStopped = false;
    },
    isStopped: () => isStopped,
  };
}

/** The event that replaces the last waiting one if both are moves, or both are scrolling. Otherwise undefined. */
function mergeMotion(last: BrowserInputEvent | undefined, next: BrowserInputEvent): BrowserInputEvent | undefined {
  if (!last || last.eventType !== next.eventType) return undefined;
  if (last.eventType === "mouseWheel" && next.eventType === "mouseWheel") {
    if (last.modifiers !== next.modifiers) return undefined;
    const deltaX = clampWheel(clampWheel(last.deltaX) + clampWheel(next.deltaX));
    return { ...next, deltaX, deltaY: clampWheel(clampWheel(last.deltaY) + clampWheel(next.deltaY)) };
  }
  if (last.eventType !== "mouseMoved" || next.eventType !== "mouseMoved") return undefined;
  return last.modifiers === next.modifiers && last.button === next.button ? next : undefined;
}

function isMotion({ eventType }: BrowserInputEvent): boolean {
  return eventType === "mouseMoved" || eventType === "mouseWheel";
}

function isRelease({ eventType }: BrowserInputEvent): boolean {
  return eventType === "mouseReleased" || eventType === "keyUp";
}
