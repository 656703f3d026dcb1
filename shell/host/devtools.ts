import type { Readable, Writable } from "node:stream";
import type { Commands, Events } from "./devtools-protocol";

interface Waiting {
  readonly method: string;
  readonly resolve: (result: never) => void;
  readonly reject: (error: Error) => void;
}

type Listener = (event: never, sessionId: string | undefined) => void;

/** The error with which every command rejects after the browser has exited. */
export class BrowserGone extends Error {
  override readonly message = "The browser is gone";
}

/**
 * A DevTools protocol connection to a browser started with `--remote-debugging-pipe`. A session id addresses one page;
 * commands without one go to the browser. After the browser has exited, every command rejects.
 */
export class DevTools {
  /** Resolves when the connection to the browser closes, before pending commands reject. */
  readonly closed: Promise<void>;
  readonly #input: Writable;
  readonly #waiting = new Map<number, Waiting>();
  readonly #listeners = new Map<string, Set<Listener>>();
  #lastId = 0;
  #isClosed = false;
  #resolveClosed = () => {};

  constructor(input: Writable, output: Readable) {
    this.#input = input;
    this.closed = new Promise((resolve) => {
      this.#resolveClosed = resolve;
    });
    const read = messageReader((text) => this.#receive(text));
    output.on("data", read);
    output.once("close", () => this.#close());
    input.on("error", () => this.#close());
    output.on("error", () => this.#close());
  }

  send<Method extends keyof Commands>(
    method: Method,
    parameters: Commands[Method][0],
    sessionId?: string,
  ): Promise<Commands[Method][1]> {
    return new Promise((resolve, reject) => {
      if (this.#isClosed) return reject(new BrowserGone());
      const id = ++this.#lastId;
      this.#waiting.set(id, { method, resolve, reject });
      this.#input.write(`${JSON.stringify({ id, method, params: parameters, sessionId })}\0`);
    });
  }

  /** Listens for an event from all sessions; returns the function that unsubscribes. */
  on<Name extends keyof Events>(
    name: Name,
    listener: (event: Events[Name], sessionId: string | undefined) => void,
  ): () => void {
    const listeners = this.#listeners.get(name) ?? new Set();
    this.#listeners.set(name, listeners);
    listeners.add(listener);
    return () => listeners.delete(listener);
  }

  #receive(text: string): void {
    const message = JSON.parse(text);
    if (message.id === undefined) {
      for (const listener of [...(this.#listeners.get(message.method) ?? [])]) {
        listener(message.params as never, message.sessionId);
      }
      return;
    }
    const waiting = this.#waiting.get(message.id);
    this.#waiting.delete(message.id);
    if (message.error) waiting?.reject(new Error(`${waiting.method}: ${message.error.message}`));
    else waiting?.resolve(message.result as never);
  }

  #close(): void {
    this.#isClosed = true;
    this.#resolveClosed();
    for (const { reject } of this.#waiting.values()) reject(new BrowserGone());
    this.#waiting.clear();
  }
}

/** Splits the pipe's data into NUL-terminated messages. */
function messageReader(take: (text: string) => void): (chunk: Buffer) => void {
  let parts: Buffer[] = [];
  return (chunk) => {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      take(Buffer.concat([...parts, chunk.subarray(start, end)]).toString("utf8"));
      parts = [];
      start = end + 1;
    }
    if (start < chunk.length) parts.push(chunk.subarray(start));
  };
}
