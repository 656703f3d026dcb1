import { randomUUID } from "node:crypto";
import { networkInterfaces } from "node:os";
import { reasonOf } from "@shared/errors/reason";
import {
  type MessageToPlatform,
  type MessageToWorker,
  messageToWorker,
  TUNNEL_CLOSED,
  TUNNEL_MAX_FRAME,
  TUNNEL_PING_MS,
} from "@shared/this-pc/tunnel-protocol";
import type { FromWorker } from "@shared/this-pc/worker-messages";
import { tryParseJson } from "@shared/values/try-parse-json";
import WebSocket from "ws";

interface Pairing {
  readonly tunnelId: string;
  readonly token: string;
  readonly apiUrl: string;
}

type State = Extract<FromWorker, { type: "status" }>["state"];

interface Options {
  readonly pairing: Pairing;
  readonly receive: (message: Exclude<MessageToWorker, { type: "welcome" }>) => void;
  readonly report: (state: State, detail?: string) => void;
}

type Outcome = Extract<MessageToPlatform, { type: "result" | "error" }>;

/** The maximum number of outcomes to keep. The platform does not wait for older calls anyway. */
const MAX_UNCONFIRMED = 20;
/** A random id, by which the platform recognises this run of the process. */
const INSTANCE = randomUUID();
const SILENCE_MS = 3 * TUNNEL_PING_MS;
const NETWORK_CHECK_MS = 1000;
const FIRST_RETRY_MS = 500;
const MAX_RETRY_MS = 15_000;

/**
 * A computer's connection to the platform's tunnel service. It reconnects whenever the connection is lost, until
 * `close` is called.
 */
export class Tunnel {
  readonly #options: Options;
  #socket: WebSocket | undefined;
  #timer: NodeJS.Timeout | undefined;
  #failures = 0;
  /** Whether the platform has accepted the current connection. */
  #isWelcome = false;
  /**
   * The outcomes that the platform may not have received, by number, oldest first. Messages are lost without an error
   * if the connection is already dead. Therefore a ping with the outcome's number follows each outcome, and the pong
   * confirms it.
   */
  readonly #unconfirmed = new Map<number, Outcome>();
  #lastNumber = 0;

  constructor(options: Options) {
    this.#options = options;
    this.#connect();
  }

  /** Sends the outcome of a call, if necessary again after reconnecting. */
  respond(outcome: Outcome): void {
    const number = ++this.#lastNumber;
    this.#unconfirmed.set(number, outcome);
    this.#unconfirmed.delete(number - MAX_UNCONFIRMED);
    if (this.#isWelcome) this.#send(number, outcome);
  }

  #send(number: number, outcome: Outcome): void {
    let frame = JSON.stringify(outcome);
    if (Buffer.byteLength(frame) > TUNNEL_MAX_FRAME) {
      const message = "The result is too large. Ask for less.";
      frame = JSON.stringify({ type: "error", id: outcome.id, code: "TOO_LARGE", message } satisfies Outcome);
    }
    this.#socket?.send(frame);
    this.#socket?.ping(String(number));
  }

  /**
   * Tells the platform again that this computer is available. While disconnected this is not needed, because every new
   * connection does so.
   */
  announce(): void {
    if (this.#isWelcome) this.#socket?.send(JSON.stringify({ type: "announce" } satisfies MessageToPlatform));
  }

  /** Closes the connection and opens a new one at once. */
  reconnect(): void {
    this.#failures = 0;
    this.#disconnect();
    this.#connect();
  }

  close(): void {
    this.#disconnect();
  }

  #disconnect(): void {
    clearTimeout(this.#timer);
    const socket = this.#socket;
    this.#socket = undefined;
    this.#isWelcome = false;
    socket?.close();
  }

  #connect(): void {
    const { pairing, receive, report } = this.#options;
    report("connecting");
    const socket = new WebSocket(pairing.apiUrl.replace(/^http/i, "ws"), {
      maxPayload: TUNNEL_MAX_FRAME,
      handshakeTimeout: SILENCE_MS,
    });
    this.#socket = socket;
    let problem: string | undefined;
    let silence: NodeJS.Timeout | undefined;
    let stopNetworkCheck = () => {};
    const restartSilenceTimer = () => {
      clearTimeout(silence);
      silence = setTimeout(() => socket.terminate(), SILENCE_MS);
    };
    socket.on("upgrade", ({ socket: { localAddress } }) => {
      stopNetworkCheck = watchNetwork(localAddress, () => socket.terminate());
    });
    socket.on("open", () => {
      restartSilenceTimer();
      const { tunnelId, token } = pairing;
      const hello = { type: "hello", tunnelId, token, platform: process.platform, instance: INSTANCE } as const;
      socket.send(JSON.stringify(hello satisfies MessageToPlatform));
    });
    socket.on("ping", restartSilenceTimer);
    socket.on("pong", (confirmed) => {
      for (const number of this.#unconfirmed.keys())
        if (number <= Number(String(confirmed))) this.#unconfirmed.delete(number);
    });
    socket.on("message", (data) => {
      restartSilenceTimer();
      const message = messageToWorker.safeParse(tryParseJson(data.toString())).data;
      if (!message || this.#socket !== socket) return;
      if (message.type !== "welcome") return receive(message);
      this.#failures = 0;
      this.#isWelcome = true;
      for (const [number, outcome] of this.#unconfirmed) this.#send(number, outcome);
      report("connected");
    });
    socket.on("error", (error) => {
      problem = reasonOf(error);
    });
    socket.on("close", (code) => {
      clearTimeout(silence);
      stopNetworkCheck();
      if (this.#socket !== socket) return;
      this.#socket = undefined;
      this.#isWelcome = false;
      if (code === TUNNEL_CLOSED.rejected) return report("rejected");
      if (code === TUNNEL_CLOSED.replaced) return report("replaced");
      report("offline", problem);
      this.#timer = setTimeout(() => this.#connect(), Math.min(FIRST_RETRY_MS * 2 ** this.#failures++, MAX_RETRY_MS));
    });
  }
}

/**
 * Calls `onLost` when this computer no longer has the local `address` of a connection, or has woken from sleep. The
 * connection is then dead, and the silence timeout would notice that too late for the waiting calls. Returns the
 * function that stops the checks.
 */
function watchNetwork(address: string | undefined, onLost: () => void): () => void {
  const hasAddress = () =>
    Object.values(networkInterfaces()).some((addresses) => addresses?.some((own) => own.address === address));
  const isKnown = hasAddress();
  let checkedAt = Date.now();
  const timer = setInterval(() => {
    const hasSlept = Date.now() - checkedAt > SILENCE_MS;
    checkedAt = Date.now();
    if (hasSlept || (isKnown && !hasAddress())) onLost();
  }, NETWORK_CHECK_MS);
  return () => clearInterval(timer);
}
