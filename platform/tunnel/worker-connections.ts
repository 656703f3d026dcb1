import {
  type MessageToWorker,
  messageToPlatform,
  TUNNEL_CLOSED,
  TUNNEL_MAX_FRAME,
  TUNNEL_PING_MS,
} from "@shared/this-pc/tunnel-protocol";
import { tryParseJson } from "@shared/values/try-parse-json";
import { type WebSocket, WebSocketServer } from "ws";
import type { Tunnel, Tunnels } from "./tunnels";
import { TunnelError, type WorkerCall, WorkerLink } from "./worker-link";

/** How long a new connection may take to send its `hello`. */
const HELLO_MS = 10_000;
/**
 * The maximum length of the first message. Every user of this computer can open a connection, and parsing large
 * messages would block the platform.
 */
const HELLO_LENGTH_MAX = 10_000;
const MAX_UNANSWERED_PINGS = 3;

/** The connections of workers, at most one per tunnel. */
export interface WorkerConnections {
  readonly server: WebSocketServer;
  isConnected(tunnelId: string): boolean;
  /** Returns `process.platform` of a computer whose worker is connected or was until a moment ago. */
  platformOf(tunnelId: string): string | undefined;
  send(tunnelId: string, message: MessageToWorker): void;
  /** Runs one call on the computer. Rejects with a `TunnelError`. */
  call(tunnel: Tunnel, call: WorkerCall, signal?: AbortSignal): Promise<unknown>;
  /** Closes all connections whose tunnel id matches the filter. */
  closeMatching(isClosed: (tunnelId: string) => boolean): void;
}

/** Accepts connections of workers. `onPresent` is called each time a worker connects or announces itself again. */
export function acceptWorkers(tunnels: Tunnels, onPresent: (tunnelId: string) => void): WorkerConnections {
  const server = new WebSocketServer({ noServer: true, maxPayload: TUNNEL_MAX_FRAME });
  const links = new Map<string, WorkerLink>();
  server.on("connection", acceptSocket);
  return {
    server,
    isConnected: (tunnelId) => links.get(tunnelId)?.socket !== undefined,
    platformOf: (tunnelId) => links.get(tunnelId)?.platform,
    send: (tunnelId, message) => links.get(tunnelId)?.send(message),
    async call({ tunnelId, name }, call, signal) {
      const link = links.get(tunnelId);
      if (!link) throw new TunnelError("OFFLINE", `${name} is not connected`);
      return link.call(call, signal);
    },
    closeMatching(isClosed) {
      for (const [tunnelId, { socket }] of links) if (isClosed(tunnelId)) reject(socket);
    },
  };

  function acceptSocket(socket: WebSocket): void {
    let tunnelId: string | undefined;
    let unansweredPings = 0;
    const helloTimeout = setTimeout(() => socket.terminate(), HELLO_MS);
    const pings = setInterval(() => {
      if (unansweredPings >= MAX_UNANSWERED_PINGS) return socket.terminate();
      unansweredPings += 1;
      socket.ping();
    }, TUNNEL_PING_MS);
    const currentLink = () => {
      const link = links.get(tunnelId ?? "");
      return link?.socket === socket ? link : undefined;
    };
    socket.on("pong", () => {
      unansweredPings = 0;
    });
    socket.on("error", () => socket.terminate());
    socket.on("message", (data) => {
      unansweredPings = 0;
      if (tunnelId === undefined && Buffer.isBuffer(data) && data.length > HELLO_LENGTH_MAX) return socket.terminate();
      const message = messageToPlatform.safeParse(tryParseJson(String(data))).data;
      if (message?.type === "hello") {
        const tunnel = tunnels.signIn(message.tunnelId, message.token);
        if (!tunnel || tunnelId !== undefined) return reject(socket);
        clearTimeout(helloTimeout);
        tunnelId = tunnel.tunnelId;
        openLink(tunnel, message, socket);
      } else if (message?.type === "announce") {
        if (tunnelId !== undefined && currentLink()) onPresent(tunnelId);
      } else if (message) currentLink()?.settle(message);
    });
    socket.on("close", () => {
      clearTimeout(helloTimeout);
      clearInterval(pings);
      currentLink()?.startReconnectTimeout();
    });
  }

  function openLink(
    { tunnelId, name }: Tunnel,
    worker: Pick<WorkerLink, "instance" | "platform">,
    socket: WebSocket,
  ): void {
    const known = links.get(tunnelId);
    const link = known?.instance === worker.instance ? known : new WorkerLink(worker, () => links.delete(tunnelId));
    const replaced = known?.socket;
    if (known !== link) known?.end();
    links.set(tunnelId, link);
    link.connect(socket);
    replaced?.close(TUNNEL_CLOSED.replaced);
    link.send({ type: "welcome", deviceName: name });
    onPresent(tunnelId);
  }
}

function reject(socket: WebSocket | undefined): void {
  socket?.close(TUNNEL_CLOSED.rejected, "This computer is not paired");
}
