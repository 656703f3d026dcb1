import { randomUUID } from "node:crypto";
import {
  type MessageToPlatform,
  type MessageToWorker,
  TUNNEL_CALL_MS,
  type TunnelErrorCode,
} from "@shared/this-pc/tunnel-protocol";
import type { WebSocket } from "ws";

/** How long to wait for a disconnected worker to reconnect before its calls fail. */
const INTERRUPTION_MS = 10_000;

type ErrorCode = TunnelErrorCode | "OFFLINE" | "TIMEOUT" | (string & {});

/** The error of a failed call to a computer. */
export class TunnelError extends Error {
  readonly code: ErrorCode;

  constructor(code: ErrorCode, message: string) {
    super(message);
    this.code = code;
  }
}

export interface WorkerCall {
  readonly method: string;
  readonly args: unknown;
  readonly thread?: string;
  readonly actionId?: string;
  readonly waitedMs?: number;
}

type Outcome = { readonly result: unknown } | TunnelError;

/**
 * The connection to one running worker. It survives short interruptions, during which the worker continues its calls.
 */
export class WorkerLink {
  /** An id that differs for each run of the worker. */
  readonly instance: string;
  /** The computer's `process.platform`. */
  readonly platform: string;
  readonly #onEnd: () => void;
  #socket: WebSocket | undefined;
  #interruption: NodeJS.Timeout | undefined;
  /** Messages to send once the worker has reconnected. */
  #unsent: MessageToWorker[] = [];
  /** Functions that settle the open calls, by call id. */
  readonly #calls = new Map<string, (outcome: Outcome) => void>();

  /** `onEnd` is called if the worker does not reconnect in time. */
  constructor({ instance, platform }: Pick<WorkerLink, "instance" | "platform">, onEnd: () => void) {
    this.instance = instance;
    this.platform = platform;
    this.#onEnd = onEnd;
  }

  get socket(): WebSocket | undefined {
    return this.#socket;
  }

  connect(socket: WebSocket): void {
    clearTimeout(this.#interruption);
    this.#socket = socket;
    for (const message of this.#unsent.splice(0)) this.send(message);
  }

  startReconnectTimeout(): void {
    this.#socket = undefined;
    this.#interruption = setTimeout(() => {
      this.end();
      this.#onEnd();
    }, INTERRUPTION_MS);
  }

  send(message: MessageToWorker): void {
    if (this.#socket)
      this.#socket.send(JSON.stringify(message), () => {}); // If this fails, the socket closes.
    else this.#unsent.push(message);
  }

  settle(message: Extract<MessageToPlatform, { type: "result" | "error" }>): void {
    const outcome = message.type === "result" ? message : new TunnelError(message.code, message.message);
    this.#calls.get(message.id)?.(outcome);
  }

  /** Runs one call on the computer. Rejects with a `TunnelError`. */
  call(wanted: WorkerCall, signal?: AbortSignal): Promise<unknown> {
    if (signal?.aborted) return Promise.reject(new TunnelError("CANCELLED", "Stopped"));
    const id = randomUUID();
    return new Promise((resolve, reject) => {
      const settle = (outcome: Outcome) => {
        clearTimeout(timeout);
        signal?.removeEventListener("abort", abort);
        this.#calls.delete(id);
        if (outcome instanceof TunnelError) reject(outcome);
        else resolve(outcome.result);
      };
      const giveUp = (error: TunnelError) => {
        this.send({ type: "cancel", id });
        settle(error);
      };
      const abort = () => giveUp(new TunnelError("CANCELLED", "Stopped"));
      const timeout = setTimeout(
        () => giveUp(new TunnelError("TIMEOUT", "The computer did not answer in time. The action may have run")),
        TUNNEL_CALL_MS,
      );
      signal?.addEventListener("abort", abort, { once: true });
      this.#calls.set(id, settle);
      this.send({ type: "call", id, actionId: randomUUID(), ...wanted });
    });
  }

  /** Fails all open calls. */
  end(): void {
    clearTimeout(this.#interruption);
    for (const settle of this.#calls.values()) {
      settle(new TunnelError("OFFLINE", "The connection to the computer was lost. The action may have run"));
    }
  }
}
