import { randomUUID } from "node:crypto";
import {
  type MessageToPlatform,
  type MessageToWorker,
  messageToPlatform,
  TUNNEL_CALL_MS,
  TUNNEL_CLOSED,
  TUNNEL_MAX_FRAME,
  TUNNEL_PING_MS,
  type TunnelErrorCode,
} from "@shared/this-pc/tunnel-protocol";
import { tryParseJson } from "@shared/values/try-parse-json";
import { type WebSocket, WebSocketServer } from "ws";
import type { Tunnel, Tunnels } from "./tunnels";

/** How long a new connection may take to send its `hello`. */
const HELLO_MS = 10_000;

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

interface Connection {
  readonly socket: WebSocket;
  /** `process.platform` of the computer. */
  readonly platform: string;
  /** How to settle each open call, by its id. */
  readonly calls: Map<string, (outcome: Outcome) => void>;
}

/** The open connections of workers, at most one for each tunnel. */
export interface WorkerConnections {
  readonly server: WebSocketServer;
  /** `process.platform` of a connected computer; undefined while it is offline. */
  platformOf(tunnelId: string): string | undefined;
  /** Returns false if the computer is offline. */
  send(tunnelId: string, message: MessageToWorker): boolean;
  /** Runs one call on the computer. Rejects with a `TunnelError`. */
  call(tunnel: Tunnel, call: WorkerCall, signal?: AbortSignal): Promise<unknown>;
  /** Closes the connections for which the filter returns true. */
  close(isClosed: (tunnelId: string) => boolean): void;
}

/** `onPresent` is called when a worker has connected, and when it announces itself again. */
export function acceptWorkers(tunnels: Tunnels, onPresent: (tunnelId: string) => void): WorkerConnections {
  const server = new WebSocketServer({ noServer: true, maxPayload: TUNNEL_MAX_FRAME });
  const connections = new Map<string, Connection>();
  server.on("connection", accept);
  return {
    server,
    platformOf: (tunnelId) => connections.get(tunnelId)?.platform,
    send(tunnelId, message) {
      const connection = connections.get(tunnelId);
      if (connection) sendTo(connection.socket, message);
      return connection !== undefined;
    },
    call,
    close(isClosed) {
      for (const [tunnelId, { socket }] of connections) {
        if (isClosed(tunnelId)) socket.close(TUNNEL_CLOSED.rejected, "This computer is no longer paired");
      }
    },
  };

  function accept(socket: WebSocket): void {
    let tunnelId: string | undefined;
    let unansweredPings = 0;
    const helloTimeout = setTimeout(() => socket.terminate(), HELLO_MS);
    const pings = setInterval(() => {
      if (unansweredPings >= 3) return socket.terminate();
      unansweredPings += 1;
      socket.ping();
    }, TUNNEL_PING_MS);
    socket.on("pong", () => {
      unansweredPings = 0;
    });
    socket.on("error", () => socket.terminate());
    socket.on("message", (data) => {
      unansweredPings = 0;
      const message = messageToPlatform.safeParse(tryParseJson(String(data))).data;
      if (!message) return;
      if (message.type !== "hello") {
        if (tunnelId !== undefined) receive(tunnelId, socket, message);
        return;
      }
      const tunnel = tunnels.signIn(message.tunnelId, message.token);
      if (!tunnel || tunnelId !== undefined) return socket.close(TUNNEL_CLOSED.rejected, "This computer is not paired");
      clearTimeout(helloTimeout);
      tunnelId = tunnel.tunnelId;
      const replaced = connections.get(tunnelId);
      connections.set(tunnelId, { socket, platform: message.platform, calls: new Map() });
      if (replaced) end(replaced, TUNNEL_CLOSED.replaced);
      sendTo(socket, { type: "welcome", deviceName: tunnel.name });
      onPresent(tunnelId);
    });
    socket.on("close", () => {
      clearTimeout(helloTimeout);
      clearInterval(pings);
      const connection = connections.get(tunnelId ?? "");
      if (tunnelId === undefined || connection?.socket !== socket) return;
      connections.delete(tunnelId);
      end(connection);
    });
  }

  function receive(tunnelId: string, socket: WebSocket, message: Exclude<MessageToPlatform, { type: "hello" }>): void {
    const connection = connections.get(tunnelId);
    if (connection?.socket !== socket) return;
    if (message.type === "announce") onPresent(tunnelId);
    else connection.calls.get(message.id)?.(toOutcome(message));
  }

  function call(tunnel: Tunnel, wanted: WorkerCall, signal?: AbortSignal): Promise<unknown> {
    const connection = connections.get(tunnel.tunnelId);
    if (!connection) return Promise.reject(new TunnelError("OFFLINE", `${tunnel.name} is not connected`));
    if (signal?.aborted) return Promise.reject(new TunnelError("CANCELLED", "Stopped"));
    const { socket, calls } = connection;
    const id = randomUUID();
    return new Promise((resolve, reject) => {
      const settle = (outcome: Outcome) => {
        clearTimeout(timeout);
        signal?.removeEventListener("abort", abort);
        calls.delete(id);
        if (outcome instanceof TunnelError) reject(outcome);
        else resolve(outcome.result);
      };
      const giveUp = (outcome: TunnelError) => {
        sendTo(socket, { type: "cancel", id });
        settle(outcome);
      };
      const timeout = setTimeout(
        () => giveUp(new TunnelError("TIMEOUT", `${tunnel.name} did not answer in time. The action may have run`)),
        TUNNEL_CALL_MS,
      );
      const abort = () => giveUp(new TunnelError("CANCELLED", "Stopped"));
      signal?.addEventListener("abort", abort, { once: true });
      calls.set(id, settle);
      sendTo(socket, { type: "call", id, actionId: randomUUID(), ...wanted });
    });
  }
}

function toOutcome(message: Extract<MessageToPlatform, { type: "result" | "error" }>): Outcome {
  return message.type === "result" ? message : new TunnelError(message.code, message.message);
}

function sendTo(socket: WebSocket, message: MessageToWorker): void {
  socket.send(JSON.stringify(message), () => {}); // a failure closes the socket, which settles its calls
}

/** Settles the open calls of a closed or replaced connection. */
function end({ socket, calls }: Connection, closeCode?: number): void {
  for (const settle of calls.values()) {
    settle(new TunnelError("OFFLINE", "The connection to the computer was lost. The action may have run"));
  }
  if (closeCode !== undefined) socket.close(closeCode);
}
