import type { AgentEvent } from "@shared/runtime/events";
import type { HubTimers } from "./hub-timers";

export const HUB_FLUSH_INTERVAL_MS = 16;

/** Collects events and delivers them together, so that a burst costs its readers one turn a frame. */
export interface EventBatches {
  add(event: AgentEvent): void;
  /** Delivers now what is waiting. */
  flush(): void;
  /** Drops the timer; what is waiting stays. */
  stop(): void;
}

export function eventBatches(timers: HubTimers, deliver: (events: readonly AgentEvent[]) => void): EventBatches {
  /** A slot is emptied when a later event makes its own pointless. */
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
    // Counted from the end: slow readers must not take the turns of the rest of the page.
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

/** Names what an event reports the state of, where only the latest state counts. */
export function coalesceKey(event: AgentEvent): string | undefined {
  if (event.type === "session.status") return `session.status:${event.properties.sessionID}`;
  return event.type === "lsp.updated" ? "lsp.updated" : undefined;
}
