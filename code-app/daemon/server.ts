import { createHash, timingSafeEqual } from "node:crypto";
import { once } from "node:events";
import type { IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";
import {
  CALLS,
  type CallName,
  type CallParameters,
  type CallResult,
  CREDENTIAL_PROTOCOL,
  type DaemonMessage,
} from "@shared/code/daemon-protocol";
import { reasonOf } from "@shared/errors/reason";
import { type WebSocket, WebSocketServer } from "ws";
import { z } from "zod";
import { VERSION } from "../version";
import type { Daemon } from "./daemon";
import { PROVIDERS } from "./engine/providers";

type Handlers = {
  readonly [Name in CallName]: (parameters: CallParameters<Name>) => CallResult<Name> | Promise<CallResult<Name>>;
};

const envelope = z.object({ id: z.number(), method: z.string(), parameters: z.unknown() });

/** Serves the daemon on a free loopback port. Clients must present the credential. */
export async function listen(daemon: Daemon, credential: string): Promise<{ port: number; close: () => void }> {
  const digest = (text: string) => createHash("sha256").update(text).digest();
  const verifyClient = ({ req }: { req: IncomingMessage }) =>
    timingSafeEqual(digest(req.headers["sec-websocket-protocol"] ?? ""), digest(CREDENTIAL_PROTOCOL + credential));
  const server = new WebSocketServer({ host: "127.0.0.1", port: 0, path: "/ws", verifyClient });
  server.on("connection", (socket) => serve(socket, daemon));
  await once(server, "listening");
  return { port: (server.address() as AddressInfo).port, close: () => server.close() };
}

function serve(socket: WebSocket, daemon: Daemon): void {
  const send = (message: DaemonMessage) => socket.send(JSON.stringify(message));
  const subscriptions = new Map<string, () => void>();
  const handlers: Handlers = {
    getProvidersSnapshot: () => ({ entries: PROVIDERS }),
    invokePluginRpc: ({ method, input }) => daemon.signIn.call(method, input),
    openProject: ({ folder }) => ({ workspace: daemon.openProject(folder) }),
    renameProject: ({ projectId, name }) => daemon.renameProject(projectId, name),
    deleteProject: ({ projectId }) => daemon.deleteProject(projectId),
    createAgent: (options) => daemon.createAgent(options).snapshot(),
    importAgent: (handle) => daemon.importAgent(handle).snapshot(),
    fetchAgent: ({ agentId }) => daemon.agent(agentId),
    fetchAgents: () => ({ entries: daemon.overview().agents }),
    setAgentMode: ({ agentId, modeId, isFromPhone }) => daemon.chat(agentId).setMode(modeId, isFromPhone),
    sendAgentMessage({ agentId, id, text, files, mayWait = false, ...more }) {
      const chat = daemon.chat(agentId);
      if (id !== undefined && chat.hasMessage(id)) return { isWaiting: false };
      const isWaiting = mayWait && chat.isWorking;
      if (isWaiting) chat.enqueue({ id, text, files });
      else chat.send({ id, text, files }, more);
      return { isWaiting };
    },
    subscribe({ agentId }) {
      if (subscriptions.has(agentId)) return;
      subscriptions.set(
        agentId,
        daemon.chat(agentId).subscribe((message) => send({ kind: "timeline", agentId, message })),
      );
    },
    unsubscribe({ agentId }) {
      subscriptions.get(agentId)?.();
      subscriptions.delete(agentId);
    },
    fetchAgentTimeline: ({ agentId }) => ({ entries: daemon.timeline(agentId).entries() }),
    fetchPicture: async ({ agentId, path }) => ({ dataUrl: await daemon.chat(agentId).readPicture(path) }),
    waitForFinish: ({ agentId, timeoutMs }) => daemon.chat(agentId).waitForFinish(timeoutMs),
    respondToPermission: ({ agentId, requestId, response }) => daemon.chat(agentId).respond(requestId, response),
    cancelAgent: ({ agentId }) => daemon.chat(agentId).cancel(),
  };

  const respond = async (text: string) => {
    const { id, method, parameters } = envelope.parse(JSON.parse(text));
    try {
      if (!Object.hasOwn(CALLS, method)) throw new Error(`Unknown call ${method}`);
      const name = method as CallName;
      send({ kind: "result", id, result: await handlers[name](CALLS[name].parse(parameters) as never) });
    } catch (error) {
      send({ kind: "error", id, message: reasonOf(error) });
    }
  };
  const sendOverview = () => send({ kind: "overview", ...daemon.overview() });
  const stopOverviews = daemon.onChange(sendOverview);
  socket.on("message", (data) => respond(String(data)).catch(() => socket.close(1007)));
  socket.on("error", () => socket.terminate());
  socket.on("close", () => {
    for (const unsubscribe of [stopOverviews, ...subscriptions.values()]) unsubscribe();
  });
  send({ kind: "server-info", serverId: daemon.serverId, version: VERSION });
  sendOverview();
}
