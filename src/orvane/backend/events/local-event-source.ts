import type { StreamEnvelope, StreamFrame } from "@/lib/records/frame";
import { addReader, framesSince, newestCursor, startStreamPing } from "./page-events";

type MessageListener = (event: MessageEvent<string>) => void;

/**
 * The page's event stream behind the interface of the browser's event source. A reader that comes back with the last
 * cursor it saw gets what it missed; when that is no longer kept, the first frame says so. It never fails.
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
  readonly #leave: () => void;

  constructor(address: string) {
    this.url = new URL(address, location.origin).href;
    this.#leave = addReader((envelope) => this.#deliver(envelope));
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
    this.#leave();
  }

  #open(): void {
    if (this.readyState === this.CLOSED) return;
    this.readyState = this.OPEN;
    this.onopen?.(new Event("open"));
    const { searchParams } = new URL(this.url);
    const missed = framesSince(searchParams.get("since") ?? searchParams.get("after") ?? searchParams.get("cursor"));
    this.#tell({ kind: "hello", resumed: missed !== undefined });
    for (const envelope of missed ?? []) this.#deliver(envelope);
    this.#tell({ kind: "ping", at: Date.now() });
  }

  #tell(frame: StreamFrame): void {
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
