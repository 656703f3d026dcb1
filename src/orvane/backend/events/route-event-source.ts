import { ignored } from "@shared/errors/ignored";
import { serverSentEvents } from "@/orvane/sdk/rest/event-records";

/**
 * An `EventSource` stand-in for a route whose response is a stream of server-sent events, which it dispatches by name.
 * Unlike the browser's, it does not reconnect: if the request is rejected or the stream ends, it emits an "error" event
 * and closes.
 */
export class RouteEventSource extends EventTarget {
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
  onmessage: ((event: MessageEvent<string>) => void) | null = null;
  onerror: ((event: Event) => void) | null = null;

  readonly #connection = new AbortController();

  constructor(url: string, request: (request: Request) => Promise<Response | undefined>) {
    super();
    this.url = url;
    this.addEventListener("open", (event) => this.onopen?.(event));
    this.addEventListener("message", (event) => this.onmessage?.(event as MessageEvent<string>));
    this.addEventListener("error", (event) => this.onerror?.(event));
    void this.#read(request);
  }

  close(): void {
    this.readyState = this.CLOSED;
    this.#connection.abort();
  }

  async #read(send: (request: Request) => Promise<Response | undefined>): Promise<void> {
    const { signal } = this.#connection;
    const headers = { accept: "text/event-stream" };
    const response = await send(new Request(this.url, { headers, signal })).catch(
      ignored("it ends with an error event below"),
    );
    const isStream = response?.ok && response.headers.get("content-type")?.startsWith("text/event-stream");
    if (signal.aborted) return void response?.body?.cancel();
    if (isStream && response.body) {
      this.readyState = this.OPEN;
      this.dispatchEvent(new Event("open"));
      await this.#deliver(response.body).catch(ignored("a broken stream ends like a finished one"));
    }
    if (signal.aborted) return;
    this.close();
    this.dispatchEvent(new Event("error"));
  }

  async #deliver(body: ReadableStream<Uint8Array>): Promise<void> {
    const { signal } = this.#connection;
    const stop = new TransformStream<Uint8Array, Uint8Array>();
    // Aborting the pipe cancels the route's stream even while no event arrives.
    const piping = body.pipeTo(stop.writable, { signal });
    piping.catch(ignored("the loop below throws the error"));
    for await (const { name, data } of serverSentEvents(stop.readable)) {
      if (signal.aborted) return;
      this.dispatchEvent(new MessageEvent(name, { data }));
    }
  }
}
