import type { AgentEvent } from "@shared/runtime/events";

type Subscriber = ReadableStreamDefaultController<Uint8Array>;

/** A test fault: "cut" closes streams and rejects new ones; "silent" drops all events. */
export type StreamFault = "cut" | "silent";

const HEARTBEAT_EVERY_MS = 20_000;

const encoder = new TextEncoder();

/** The event streams of all computers' runtimes, with any number of subscribers each. */
export class EventStreams {
  readonly #subscribers = new Map<string, Set<Subscriber>>();
  readonly #fault: () => StreamFault | undefined;
  readonly #isRunning: (computerId: string) => boolean;
  readonly #heartbeat: NodeJS.Timeout;

  constructor(fault: () => StreamFault | undefined, isRunning: (computerId: string) => boolean) {
    this.#fault = fault;
    this.#isRunning = isRunning;
    this.#heartbeat = setInterval(() => this.#sendHeartbeats(), HEARTBEAT_EVERY_MS).unref();
  }

  /** Returns a new server-sent event stream that starts with the events in `first`. */
  open(computerId: string, first: readonly AgentEvent[]): Response {
    if (this.#fault() === "cut")
      return Response.json({ message: "The event stream is cut on purpose" }, { status: 503 });
    const subscribers = this.#subscribers.get(computerId) ?? new Set();
    this.#subscribers.set(computerId, subscribers);
    let subscriber: Subscriber;
    const body = new ReadableStream<Uint8Array>({
      start: (controller) => {
        subscriber = controller;
        subscribers.add(subscriber);
        if (this.#fault() !== "silent") for (const event of first) subscriber.enqueue(encodeEvent(event));
      },
      cancel: () => {
        subscribers.delete(subscriber);
      },
    });
    return new Response(body, { headers: { "content-type": "text/event-stream", "cache-control": "no-store" } });
  }

  emit(computerId: string, event: AgentEvent): void {
    const fault = this.#fault();
    if (fault === "cut") this.close(computerId);
    const subscribers = this.#subscribers.get(computerId);
    if (fault || !subscribers?.size) return;
    const bytes = encodeEvent(event);
    for (const subscriber of subscribers) subscriber.enqueue(bytes);
  }

  close(computerId: string): void {
    const subscribers = this.#subscribers.get(computerId) ?? [];
    this.#subscribers.delete(computerId);
    for (const subscriber of subscribers) subscriber.close();
  }

  closeAll(): void {
    for (const computerId of [...this.#subscribers.keys()]) this.close(computerId);
  }

  stop(): void {
    clearInterval(this.#heartbeat);
    this.closeAll();
  }

  #sendHeartbeats(): void {
    for (const computerId of [...this.#subscribers.keys()]) {
      if (this.#isRunning(computerId)) this.emit(computerId, { type: "server.heartbeat", properties: {} });
      else this.close(computerId);
    }
  }
}

function encodeEvent(event: AgentEvent): Uint8Array {
  return encoder.encode(`data: ${JSON.stringify(event)}\n\n`);
}
