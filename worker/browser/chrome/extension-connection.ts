import type { Socket } from "node:net";
import { type ExtensionRequest, type FromExtension, fromExtension } from "@shared/this-pc/chrome-extension";
import { encodeFrame, frameReader } from "../../chrome-host/frames";

/** The size limit of browsers for a message from a native host. */
const MAX_REQUEST_BYTES = 1024 * 1024;

type ExtensionEvent = Exclude<FromExtension, { type: "hello" | "response" }>;

/** The connection to one of the user's browsers that has the extension. */
export class ExtensionConnection {
  readonly version: string;
  readonly userAgent: string;
  /** When the user last focused this browser, in milliseconds since the epoch. */
  usedAt = 0;
  readonly #socket: Socket;
  readonly #pending = new Map<
    number,
    (response: { readonly result?: unknown; readonly error?: string | undefined }) => void
  >();
  readonly #listeners = new Set<(event: ExtensionEvent) => void>();
  #lastId = 0;

  constructor(socket: Socket, { version, userAgent }: { readonly version: string; readonly userAgent: string }) {
    this.#socket = socket;
    this.version = version;
    this.userAgent = userAgent;
    socket.once("close", () => {
      for (const settle of this.#pending.values()) settle({ error: "The browser's extension is no longer connected" });
      this.#pending.clear();
    });
  }

  receive(message: FromExtension): void {
    if (message.type === "hello") this.usedAt = Date.now();
    else if (message.type !== "response") for (const listener of this.#listeners) listener(message);
    else {
      this.#pending.get(message.id)?.(message);
      this.#pending.delete(message.id);
    }
  }

  request(request: ExtensionRequest): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const id = ++this.#lastId;
      const frame = encodeFrame({ ...request, id });
      if (this.#socket.destroyed) return reject(new Error("The browser's extension is no longer connected"));
      if (frame.length > MAX_REQUEST_BYTES) return reject(new Error("This is too much for the browser's extension"));
      this.#pending.set(id, ({ result, error }) => (error === undefined ? resolve(result) : reject(new Error(error))));
      this.#socket.write(frame);
    });
  }

  /** Returns the function that removes the listener. */
  on(listener: (event: ExtensionEvent) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  onClose(listener: () => void): void {
    this.#socket.once("close", listener);
  }
}

/**
 * Accepts a connection from a native host. It must first send the token that proves its identity; any other data closes
 * the connection.
 */
export function acceptExtension(
  socket: Socket,
  token: string,
  opened: (connection: ExtensionConnection) => void,
): void {
  let isTrusted = false;
  let connection: ExtensionConnection | undefined;
  const read = frameReader((message) => {
    if (!isTrusted) {
      isTrusted = (message as { token?: unknown } | null)?.token === token;
      if (!isTrusted) socket.destroy();
      return;
    }
    const { data } = fromExtension.safeParse(message);
    if (!connection && data?.type === "hello") {
      connection = new ExtensionConnection(socket, data);
      connection.usedAt = Date.now();
      opened(connection);
    } else if (data) connection?.receive(data);
  });
  socket.on("error", () => socket.destroy());
  socket.on("data", (chunk) => {
    try {
      if (!socket.destroyed) read(chunk);
    } catch {
      socket.destroy(); // The client is not our native host.
    }
  });
}
