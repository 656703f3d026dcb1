import type { CallParameters, CallResult, PermissionResponse, ServerInfo, TimelineMessage } from "./daemon-protocol";

/** A connection to the daemon. It does not reconnect: after it has closed, create a new client. */
export interface DaemonClient {
  connect(): Promise<void>;
  close(): void;
  getLastServerInfoMessage(): ServerInfo | null;
  getProvidersSnapshot(options?: CallParameters<"getProvidersSnapshot">): Promise<CallResult<"getProvidersSnapshot">>;
  invokePluginRpc(plugin: "orvane", method: string, input: object): Promise<CallResult<"invokePluginRpc">>;
  openProject(folder: string): Promise<CallResult<"openProject">>;
  renameProject(projectId: string, name: string): Promise<unknown>;
  deleteProject(projectId: string): Promise<unknown>;
  createAgent(options: CallParameters<"createAgent">): Promise<CallResult<"createAgent">>;
  importAgent(options: CallParameters<"importAgent">): Promise<CallResult<"importAgent">>;
  fetchAgent(agentId: string): Promise<CallResult<"fetchAgent">>;
  setAgentMode(agentId: string, modeId: string): Promise<unknown>;
  /**
   * Sends a message. The tool servers in `options` replace those of the chat. The daemon keeps them only in memory, so
   * send them again after it has restarted.
   */
  sendAgentMessage(agentId: string, text: string, options?: MessageOptions): Promise<CallResult<"sendAgentMessage">>;
  fetchAgentTimeline(agentId: string): Promise<CallResult<"fetchAgentTimeline">>;
  waitForFinish(agentId: string, timeoutMs: number): Promise<CallResult<"waitForFinish">>;
  respondToPermission(agentId: string, requestId: string, response: PermissionResponse): Promise<unknown>;
  cancelAgent(agentId: string): Promise<unknown>;
  /** Resolves to the unsubscribe function, as soon as every later message is certain to be delivered. */
  subscribeAgentTimeline(agentId: string, listener: (message: TimelineMessage) => void): Promise<() => void>;
}

export type MessageOptions = Partial<
  Pick<CallParameters<"sendAgentMessage">, "id" | "files" | "images" | "mcpServers" | "mayWait">
>;

export interface DaemonClientOptions {
  readonly url: string;
  readonly credential: string | null;
  readonly connectTimeoutMs?: number;
  readonly webSocketFactory: (url: string, protocols: string[]) => WebSocket;
  readonly onClose?: () => void;
}

/** Functions with which other processes find the daemon and connect to it. */
export interface DaemonControl {
  resolveHavrelHome(): string;
  /** Waits until the daemon accepts connections, and resolves to its listen address. */
  waitForDaemonReady(home: string, options: { readonly timeoutMs: number }): Promise<string>;
  readLocalCredentialForTarget(home: string, listen: string): Promise<string | null>;
}
