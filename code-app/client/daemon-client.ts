import type { DaemonClient as Client, DaemonClientOptions, MessageOptions } from "@shared/code/daemon-client";
import {
  type CallName,
  type CallParameters,
  type CallResult,
  CREDENTIAL_PROTOCOL,
  type DaemonMessage,
  type Overview,
  type PermissionResponse,
  type ServerInfo,
  type TimelineMessage,
} from "@shared/code/daemon-protocol";
import { ignored } from "@shared/errors/ignored";

interface Options extends DaemonClientOptions {
  /** Called with the projects and chats after connecting and after each change. */
  readonly onOverview?: (overview: Overview) => void;
}

const CONNECT_TIMEOUT_MS = 15_000;
export const DISCONNECTED = "Orvane Code's daemon is not connected";

/** Calls the code application's daemon over a WebSocket, from the code page or from Node.js. */
export class DaemonClient implements Client {
  readonly #options: Options;
  readonly #pending = new Map<number, { resolve: (result: never) => void; reject: (error: Error) => void }>();
  readonly #subscriptions = new Set<{ agentId: string; listener: (message: TimelineMessage) => void }>();
  #socket: WebSocket | undefined;
  #serverInfo: ServerInfo | null = null;
  #lastId = 0;

  constructor(options: Options) {
    this.#options = options;
  }

  connect(): Promise<void> {
    const { url, credential, connectTimeoutMs = CONNECT_TIMEOUT_MS, webSocketFactory, onClose } = this.#options;
    const socket = webSocketFactory(url, credential ? [CREDENTIAL_PROTOCOL + credential] : []);
    this.#socket = socket;
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => socket.close(), connectTimeoutMs);
      socket.onmessage = ({ data }) => {
        this.#receive(JSON.parse(String(data)));
        clearTimeout(timer);
        resolve();
      };
      socket.onerror = () => {}; // The close event that follows rejects the calls.
      socket.onclose = () => {
        clearTimeout(timer);
        this.#socket = undefined;
        for (const call of [{ reject }, ...this.#pending.values()]) call.reject(new Error(DISCONNECTED));
        this.#pending.clear();
        onClose?.();
      };
    });
  }

  close(): void {
    this.#socket?.close();
  }

  getLastServerInfoMessage = () => this.#serverInfo;
  getProvidersSnapshot = (options: CallParameters<"getProvidersSnapshot"> = {}) =>
    this.#call("getProvidersSnapshot", options);
  invokePluginRpc = (plugin: "orvane", method: string, input: object) =>
    this.#call("invokePluginRpc", { plugin, method, input });
  openProject = (folder: string) => this.#call("openProject", { folder });
  renameProject = (projectId: string, name: string) => this.#call("renameProject", { projectId, name });
  deleteProject = (projectId: string) => this.#call("deleteProject", { projectId });
  createAgent = (options: CallParameters<"createAgent">) => this.#call("createAgent", options);
  importAgent = (options: CallParameters<"importAgent">) => this.#call("importAgent", options);
  fetchAgent = (agentId: string) => this.#call("fetchAgent", { agentId });
  fetchAgents = () => this.#call("fetchAgents", {});
  setAgentMode = (agentId: string, modeId: string, isFromPhone = false) =>
    this.#call("setAgentMode", { agentId, modeId, isFromPhone });
  sendAgentMessage = (agentId: string, text: string, options: MessageOptions = {}) =>
    this.#call("sendAgentMessage", { agentId, text, ...options });
  fetchAgentTimeline = (agentId: string) => this.#call("fetchAgentTimeline", { agentId });
  fetchPicture = (agentId: string, path: string) => this.#call("fetchPicture", { agentId, path });
  waitForFinish = (agentId: string, timeoutMs: number) => this.#call("waitForFinish", { agentId, timeoutMs });
  respondToPermission = (agentId: string, requestId: string, response: PermissionResponse) =>
    this.#call("respondToPermission", { agentId, requestId, response });
  cancelAgent = (agentId: string) => this.#call("cancelAgent", { agentId });

  async subscribeAgentTimeline(agentId: string, listener: (message: TimelineMessage) => void): Promise<() => void> {
    const subscription = { agentId, listener };
    this.#subscriptions.add(subscription);
    await this.#call("subscribe", { agentId });
    return () => {
      this.#subscriptions.delete(subscription);
      const isLast = ![...this.#subscriptions].some((other) => other.agentId === agentId);
      if (isLast) this.#call("unsubscribe", { agentId }).catch(ignored("a closed connection has no subscriptions"));
    };
  }

  #call<Name extends CallName>(method: Name, parameters: CallParameters<Name>): Promise<CallResult<Name>> {
    return new Promise((resolve, reject) => {
      if (!this.#socket || !this.#serverInfo) return reject(new Error(DISCONNECTED));
      this.#pending.set(++this.#lastId, { resolve, reject });
      this.#socket.send(JSON.stringify({ id: this.#lastId, method, parameters }));
    });
  }

  #receive(message: DaemonMessage): void {
    if (message.kind === "server-info") this.#serverInfo = message;
    else if (message.kind === "overview") this.#options.onOverview?.(message);
    else if (message.kind === "timeline") {
      for (const { agentId, listener } of [...this.#subscriptions])
        if (agentId === message.agentId) listener(message.message);
    } else {
      const call = this.#pending.get(message.id);
      this.#pending.delete(message.id);
      if (message.kind === "result") call?.resolve(message.result as never);
      else call?.reject(new Error(message.message));
    }
  }
}
