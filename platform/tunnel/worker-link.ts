import { randomUUID } from "node:crypto";
import {
  type MessageToPlatform,
  type MessageToWorker,
  TUNNEL_CALL_MS,
  type TunnelErrorCode,
} from "@shared/this-pc/tunnel-protocol";
import type { WebSocket } from "ws";

/** How long the worker may take to connect again before its calls fail. */
const INTERRUPTION_MS = 10_000;

type ErrorCode = TunnelErrorCode | "OFFLINE" | "TIMEOUT" | (string & {});

/** Why a call to a computer failed. */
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
}

type Outcome = { readonly result: unknown } | TunnelError;

/** The link to one running worker. It survives short interruptions, during which the worker goes on with its calls. */
export class WorkerLink {
  /** Differs for each run of the worker. */
  readonly instance: string;
  /** `process.platform` of the computer. */
  readonly platform: string;
  readonly #onEnd: () => void;
  #socket: WebSocket | undefined;
  #interruption: NodeJS.Timeout | undefined;
  /** What the worker gets once it has connected again. */
  #unsent: MessageToWorker[] = [];
  /** How to settle each open call, by its id. */
  readonly #calls = new Map<string, (outcome: Outcome) => void>();

  /** `onEnd` is called when the worker has stayed away for too long. */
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

  interrupt(): void {
    this.#socket = undefined;
    this.#interruption = setTimeout(() => {
      this.end();
      this.#onEnd();
    }, INTERRUPTION_MS);
  }

  send(message: MessageToWorker): void {
    if (this.#socket)
      this.#socket.send(JSON.stringify(message), () => {}); // a failure closes the socket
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
