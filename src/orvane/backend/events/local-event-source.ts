import type { FrameEvent, StreamEnvelope, StreamFrame } from "@/lib/records/stream-frame";
import { framesSince, initialFrames, newestCursor, startStreamPing, subscribeToFrames } from "./page-events";

type MessageListener = (event: MessageEvent<string>) => void;

/**
 * An `EventSource` stand-in that serves the in-page event stream. A subscriber that reconnects with its last cursor
 * gets the frames it missed; if they have left the replay buffer, the "hello" frame has `resumed: false`. Never emits
 * an error.
 */
export class LocalEventSource {
  static readonly CONNECTING = 0;
  static readonly OPEN = 1;
  static readonly CLOSED = 2;

  readonly CONNECTING = 0;
  readonly OPEN = 1;
  readonly CLOSED = 2;
  readonly url: string;
  readonly withCredentials = false;
  readyState: 0 | 1 | 2 = 0;
  onopen: ((event: Event) => void) | null = null;
  onmessage: MessageListener | null = null;
  onerror: ((event: Event) => void) | null = null;

  readonly #listeners = new Set<MessageListener>();
  readonly #unsubscribe: () => void;

  constructor(address: string) {
    this.url = new URL(address, location.origin).href;
    this.#unsubscribe = subscribeToFrames((envelope) => this.#deliver(envelope));
    startStreamPing();
    queueMicrotask(() => this.#open());
  }

  addEventListener(type: string, listener: (event: never) => void): void {
    if (type === "message") this.#listeners.add(listener as MessageListener);
    if (type === "open" && this.readyState === this.OPEN) (listener as (event: Event) => void)(new Event("open"));
  }

  removeEventListener(type: string, listener: (event: never) => void): void {
    if (type === "message") this.#listeners.delete(listener as MessageListener);
  }

  close(): void {
    this.readyState = this.CLOSED;
    this.#unsubscribe();
  }

  #open(): void {
    if (this.readyState === this.CLOSED) return;
    this.readyState = this.OPEN;
    this.onopen?.(new Event("open"));
    const { searchParams } = new URL(this.url);
    const missed = framesSince(searchParams.get("since") ?? searchParams.get("after") ?? searchParams.get("cursor"));
    this.#emit({ kind: "hello", resumed: missed !== undefined });
    for (const frame of initialFrames()) this.#emit(frame);
    for (const envelope of missed ?? []) this.#deliver(envelope);
    this.#emit({ kind: "ping", at: Date.now() });
  }

  #emit(frame: StreamFrame): void {
    this.#deliver({ cursor: newestCursor(), frame });
  }

  #deliver(envelope: StreamEnvelope): void {
    if (this.readyState !== this.OPEN) return;
    const event = createFrameEvent(envelope);
    this.onmessage?.(event);
    for (const listener of [...this.#listeners]) listener(event);
  }
}

/** The event's `data` is serialized when it is read: a bot's frame can contain many megabytes of tool output. */
function createFrameEvent({ cursor, frame: sent }: StreamEnvelope): FrameEvent {
  const frame = copyAsJson(sent);
  const event = Object.assign(new MessageEvent<string>("message", { lastEventId: cursor }), { frame });
  return Object.defineProperty(event, "data", { get: () => JSON.stringify({ ...frame, cursor }) });
}

/** Copies plain data with the same result as serializing and parsing it, but shares the strings. */
function copyAsJson<Value>(value: Value): Value;
function copyAsJson(value: unknown): unknown {
  if (typeof value === "number") return Number.isFinite(value) ? value : null;
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) return value.map((item) => copyAsJson(item ?? null));
  const fields = Object.entries(value).filter(([, field]) => field !== undefined);
  return Object.fromEntries(fields.map(([name, field]) => [name, copyAsJson(field)]));
}
