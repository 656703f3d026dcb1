import { once } from "node:events";
import type { AddressInfo } from "node:net";
import { type MessageToPlatform, type MessageToWorker, messageToPlatform } from "@shared/this-pc/tunnel-protocol";
import { type WebSocket, WebSocketServer } from "ws";

export interface CallResponse {
  readonly result?: Readonly<Record<string, unknown>>;
  readonly code?: string;
  readonly message?: string;
}

/** Simulates the platform's tunnel service for one This PC worker. */
export class TunnelStandIn {
  readonly #server = new WebSocketServer({ port: 0, host: "127.0.0.1" });
  readonly #responses = new Map<string, (response: CallResponse) => void>();
  #socket: WebSocket | undefined;
  #calls = 0;

  constructor() {
    this.#server.on("connection", (socket) => {
      socket.on("message", (data) => this.#receive(socket, messageToPlatform.parse(JSON.parse(data.toString()))));
    });
  }

  async address(): Promise<string> {
    if (!this.#server.address()) await once(this.#server, "listening");
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}/tunnel`;
  }

  /** Calls a method of the worker. Tools other than methods go through `zoravar.cua.call`. */
  call(name: string, args: object, { thread, actionId }: { thread: string; actionId?: string }): Promise<CallResponse> {
    const id = `call-${++this.#calls}`;
    const call = name.includes(".")
      ? { method: name, args }
      : { method: "zoravar.cua.call", args: { tool: name, args } };
    return new Promise((respond) => {
      this.#responses.set(id, respond);
      this.#send({ type: "call", id, thread, actionId: actionId || id, ...call });
    });
  }

  /** Cancels the latest call, as the platform does when a turn is aborted. */
  cancel(): void {
    this.#send({ type: "cancel", id: `call-${this.#calls}` });
  }

  /** Closes the connection, after which the worker reconnects. */
  interrupt(): void {
    this.#socket?.terminate();
  }

  close(): void {
    this.#server.close();
    this.#socket?.terminate();
  }

  #receive(socket: WebSocket, message: MessageToPlatform): void {
    if (message.type === "hello") {
      this.#socket = socket;
      this.#send({ type: "welcome", deviceName: "Test" });
    } else if (message.type !== "announce") {
      const { type: _, id, ...response } = message;
      this.#responses.get(id)?.(response as CallResponse);
    }
  }

  #send(message: MessageToWorker): void {
    this.#socket?.send(JSON.stringify(message));
  }
}
