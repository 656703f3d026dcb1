import { reasonOf } from "@shared/errors/reason";
import { ApiError, fetchLocalApi } from "@/lib/local-api/local-api";
import { Observable } from "@/lib/observable/observable";
import type { RuntimeEvent } from "@/lib/records/runtime-event";
import { streamPageEvents } from "@/store/feed/page-stream";
import type { InspectorLog, LoggedEvent } from "./inspector-log";

export interface EventLogState {
  /** Missing until the log has loaded or the first event has arrived. */
  readonly log?: InspectorLog;
  /** Why the last load failed; empty if it did not. */
  readonly error: string;
}

const LOADED_ENTRIES = 400;
/** Time for the server to store the end of a turn before the log is read again. */
const RELOAD_AFTER_TURN_MS = 400;

/**
 * A thread's events: the stored ones and those that arrive live. An event that is received both ways is listed once.
 * Events that arrive during a load are applied after it, so that its response does not drop them.
 */
export class EventLog extends Observable<EventLogState> {
  readonly #threadId: string;
  #waiting: RuntimeEvent[] = [];
  /** Undefined while no load is in progress. */
  #load: AbortController | undefined;
  #reloadTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(threadId: string) {
    super({ error: "" });
    this.#threadId = threadId;
  }

  /** Loads the log and keeps it current. Returns the function that stops it. */
  keepCurrent(): () => void {
    void this.reload();
    const stopStream = streamPageEvents({
      onFrame: (frame) => {
        if (frame.kind === "runtime" && frame.event?.threadId === this.#threadId) this.#handleEvent(frame.event);
      },
      onMissedFrames: () => {
        this.#waiting = [];
        return this.reload({ keepsWaiting: true });
      },
      onOpen: () => {},
      onBroken: () => {},
    });
    return () => {
      stopStream();
      clearTimeout(this.#reloadTimer);
      this.#load?.abort();
      this.#load = undefined;
    };
  }

  /**
   * Replaces the log with the stored one. Resolves with whether that succeeded. A newer reload cancels this one. With
   * `keepsWaiting`, events that arrived during a failed reload are kept for the next one.
   */
  async reload({ keepsWaiting = false } = {}): Promise<boolean> {
    this.#load?.abort();
    const load = new AbortController();
    this.#load = load;
    let result: EventLogState;
    try {
      const path = `/api/threads/${encodeURIComponent(this.#threadId)}/events?limit=${LOADED_ENTRIES}`;
      result = { log: await fetchLocalApi<InspectorLog>(path, { signal: load.signal }), error: "" };
    } catch (error) {
      result = { error: error instanceof ApiError ? String(error.status) : reasonOf(error) };
    }
    if (this.#load !== load) return false;
    this.#load = undefined;
    this.change(result);
    const isLoaded = result.log !== undefined;
    if (isLoaded || !keepsWaiting) {
      const waiting = this.#waiting;
      this.#waiting = [];
      this.#appendEvents(waiting);
    }
    return isLoaded;
  }

  #handleEvent(event: RuntimeEvent): void {
    if (this.#load) this.#waiting.push(event);
    else this.#appendEvents([event]);
    if (event.type !== "turn.completed" && event.type !== "runtime.error") return;
    clearTimeout(this.#reloadTimer);
    this.#reloadTimer = setTimeout(() => void this.reload(), RELOAD_AFTER_TURN_MS);
  }

  #appendEvents(events: readonly RuntimeEvent[]): void {
    const { entries, total } = this.get().log ?? { entries: [], total: { runtime: 0, native: 0 } };
    const known = new Set(entries.map(({ kind, data }) => (kind === "runtime" ? data.eventId : undefined)));
    const added = events.filter(({ eventId }) => !known.has(eventId) && known.add(eventId));
    if (added.length === 0) return;
    const log: InspectorLog = {
      entries: [
        ...entries,
        ...added.map((event) => ({ kind: "runtime", at: event.createdAt, data: toLoggedEvent(event) }) as const),
      ],
      total: { ...total, runtime: total.runtime + added.length },
    };
    this.change({ log });
  }
}

function toLoggedEvent(event: RuntimeEvent): LoggedEvent {
  return { ...event };
}
