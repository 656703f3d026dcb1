import type { StreamEnvelope, StreamFrame } from "@/lib/records/stream-frame";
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

  #deliver({ cursor, frame }: StreamEnvelope): void {
    if (this.readyState !== this.OPEN) return;
    const data = JSON.stringify({ ...frame, cursor });
    const event = new MessageEvent("message", { data, lastEventId: cursor });
    this.onmessage?.(event);
    for (const listener of [...this.#listeners]) listener(event);
  }
}
