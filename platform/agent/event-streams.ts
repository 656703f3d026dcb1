import type { AgentEvent } from "@shared/runtime/events";

type Subscriber = ReadableStreamDefaultController<Uint8Array>;

/** A test fault: "cut" closes streams and rejects new ones; "silent" drops all events. */
export type StreamFault = "cut" | "silent";

const HEARTBEAT_EVERY_MS = 20_000;
const CHECKED_EVERY_MS = 500;

const encoder = new TextEncoder();

/** The event streams of all computers' runtimes, with any number of subscribers each. */
export class EventStreams {
  readonly #subscribers = new Map<string, Set<Subscriber>>();
  readonly #fault: () => StreamFault | undefined;
  readonly #isRunning: (computerId: string) => boolean;
  readonly #check: NodeJS.Timeout;
  #heartbeatAt = 0;

  constructor(fault: () => StreamFault | undefined, isRunning: (computerId: string) => boolean) {
    this.#fault = fault;
    this.#isRunning = isRunning;
    this.#check = setInterval(() => this.#checkStreams(), CHECKED_EVERY_MS);
    this.#check.unref();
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
        if (this.#fault() !== "silent") for (const event of first) subscriber.enqueue(record(event));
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
    const bytes = record(event);
    for (const subscriber of subscribers) subscriber.enqueue(bytes);
  }

  close(computerId: string): void {
    const subscribers = this.#subscribers.get(computerId) ?? [];
    this.#subscribers.delete(computerId);
    for (const subscriber of subscribers) subscriber.close();
  }

  stop(): void {
    clearInterval(this.#check);
    for (const computerId of [...this.#subscribers.keys()]) this.close(computerId);
  }

  #checkStreams(): void {
    const isHeartbeat = Date.now() - this.#heartbeatAt >= HEARTBEAT_EVERY_MS;
    if (isHeartbeat) this.#heartbeatAt = Date.now();
    for (const computerId of [...this.#subscribers.keys()]) {
      if (this.#fault() === "cut" || !this.#isRunning(computerId)) this.close(computerId);
      else if (isHeartbeat) this.emit(computerId, { type: "server.heartbeat", properties: {} });
    }
  }
}

function record(event: AgentEvent): Uint8Array {
  return encoder.encode(`data: ${JSON.stringify(event)}\n\n`);
}
