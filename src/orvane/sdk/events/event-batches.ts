import type { AgentEvent } from "@shared/runtime/events";
import type { HubTimers } from "./hub-timers";

const HUB_FLUSH_INTERVAL_MS = 16;

/** Buffers events and delivers them together, so that subscribers are not called for each event of a burst. */
export interface EventBatches {
  add(event: AgentEvent): void;
  /** Delivers the buffered events now. */
  flush(): void;
  /** Cancels the timer without delivering or dropping the buffered events. */
  stop(): void;
}

export function eventBatches(timers: HubTimers, deliver: (events: readonly AgentEvent[]) => void): EventBatches {
  /** The buffered events. An entry becomes undefined when a later event replaces it. */
  let waiting: (AgentEvent | undefined)[] = [];
  const slots = new Map<string, number>();
  let deliveredAt = Number.NEGATIVE_INFINITY;
  let cancelTimer: (() => void) | undefined;

  const stop = () => {
    cancelTimer?.();
    cancelTimer = undefined;
  };
  const flush = () => {
    stop();
    if (waiting.length === 0) return;
    const batch = waiting.filter((event) => event !== undefined);
    waiting = [];
    slots.clear();
    deliver(batch);
    // Measure the time after delivery, so that slow subscribers cannot starve the rest of the page.
    deliveredAt = timers.now();
  };
  return {
    add(event) {
      const key = coalesceKey(event);
      if (key !== undefined) {
        const older = slots.get(key);
        if (older !== undefined) waiting[older] = undefined;
        slots.set(key, waiting.length);
      }
      waiting.push(event);
      const wait = Math.max(0, deliveredAt + HUB_FLUSH_INTERVAL_MS - timers.now());
      cancelTimer ??= timers.start(flush, wait);
    },
    flush,
    stop,
  };
}

/** Events with the same key replace each other in the buffer. Undefined means that the event is never replaced. */
function coalesceKey(event: AgentEvent): string | undefined {
  if (event.type === "session.status") return `session.status:${event.properties.sessionID}`;
  return event.type === "lsp.updated" ? "lsp.updated" : undefined;
}
