import { z } from "zod";

/** The calls and events of the code application's daemon. Each WebSocket message is one JSON record. */

interface ThinkingOption {
  readonly id: string;
  readonly label: string;
  readonly isDefault: boolean;
}

export interface EngineModel {
  readonly id: string;
  readonly label: string;
  readonly description: string;
  readonly isSelectable: boolean;
  readonly isDefault: boolean;
  readonly thinkingOptions: readonly ThinkingOption[];
  readonly defaultThinkingOptionId?: string;
}

export interface ProviderEntry {
  readonly provider: string;
  readonly label: string;
  readonly description: string;
  readonly enabled: boolean;
  readonly status: "ready" | "loading" | "error" | "unavailable";
  readonly models: readonly EngineModel[];
  readonly modes: readonly { readonly id: string; readonly label: string }[];
  readonly defaultModeId: string;
}

const permissionRuleSchema = z.object({ toolName: z.string(), ruleContent: z.string().optional() });

type PermissionRule = z.infer<typeof permissionRuleSchema>;

/** An opened folder. Each folder is its own project, so `projectId` equals `id`. */
export const workspaceSchema = z.object({
  id: z.string(),
  projectId: z.string(),
  folder: z.string(),
  /** Identifies the folder after it was moved or renamed. Missing before the first turn. */
  folderId: z.string().optional(),
  name: z.string(),
  hasCustomName: z.boolean(),
  /** The permission rules that the user added with "Always allow" in this folder. */
  allowed: z.array(permissionRuleSchema),
});

export type Workspace = z.infer<typeof workspaceSchema>;

const userMessageSchema = z.object({
  /** An id chosen by the sender. A chat accepts only one message with the same id. */
  id: z.string().optional(),
  text: z.string(),
  /** Paths of attached files, relative to the chat's folder. */
  files: z.array(z.string()).optional(),
});

export type UserMessage = z.infer<typeof userMessageSchema>;

export const agentRecordSchema = z.object({
  id: z.string(),
  workspaceId: z.string(),
  provider: z.string(),
  model: z.string(),
  thinkingOptionId: z.string().optional(),
  currentModeId: z.string(),
  /** The mode that was chosen on the computer, if a phone has changed it since. */
  modeBeforePhone: z.string().optional(),
  title: z.string(),
  labels: z.record(z.string(), z.string()),
  status: z.enum(["idle", "running"]),
  archivedAt: z.string().nullable(),
  /** Messages that wait for the running turn to end, and are then sent one by one. */
  queue: z.array(userMessageSchema).optional(),
  persistence: z.object({ provider: z.string(), sessionId: z.string() }),
});

export type AgentRecord = z.infer<typeof agentRecordSchema>;

/** A chat, including the permission requests that are waiting for the user. */
export interface Agent extends AgentRecord {
  readonly pendingPermissions: readonly PermissionRequest[];
}

export interface ToolDetail {
  readonly type: "read" | "search" | "edit" | "write" | "shell" | "other";
  readonly filePath?: string;
  readonly query?: string;
  readonly command?: string;
  readonly input?: unknown;
  readonly output?: string;
}

/**
 * One item of a chat's timeline. A text item is a chunk to append to the text before it. A tool call has one item for
 * each of its states and one for each chunk of its output. If the item of its last state contains an output, that
 * replaces the collected chunks.
 */
export type TimelineItem =
  | ({ readonly type: "user_message" } & UserMessage)
  | { readonly type: "assistant_message" | "reasoning"; readonly text: string }
  | {
      readonly type: "tool_call";
      readonly callId: string;
      readonly name: string;
      readonly status: "running" | "completed" | "failed" | "canceled";
      readonly detail: ToolDetail;
    }
  | { readonly type: "error"; readonly message: string }
  | { readonly type: "stopped" };

export interface TimelineEntry {
  /** The entry's sequence number, which increases by one within each agent. */
  readonly seq: number;
  readonly item: TimelineItem;
}

export interface Question {
  readonly header: string;
  readonly question: string;
  readonly options: readonly { readonly label: string }[];
  readonly allowOther: boolean;
}

export interface PermissionRequest {
  readonly id: string;
  readonly name: string;
  readonly kind: "tool" | "question" | "plan";
  readonly title: string;
  readonly description?: string;
  readonly detail?: ToolDetail;
  readonly input: {
    readonly command?: string;
    readonly file_path?: string;
    readonly plan?: string;
    readonly questions?: readonly Question[];
  };
  readonly metadata?: { readonly planText: string };
  readonly actions?: readonly {
    readonly id: string;
    readonly label: string;
    readonly behavior: "allow" | "deny";
    readonly intent?: string;
    readonly variant?: string;
  }[];
  readonly suggestions?: readonly {
    readonly type: "addRules";
    readonly behavior: "allow";
    readonly rules: readonly PermissionRule[];
  }[];
}

const permissionResponse = z.object({
  behavior: z.enum(["allow", "deny"]),
  selectedActionId: z.string().optional(),
  message: z.string().optional(),
  /** The permission rules that the request suggested, returned when the user chose "Always allow". */
  updatedPermissions: z.array(z.unknown()).optional(),
  updatedInput: z.looseObject({ answers: z.record(z.string(), z.string()).optional() }).optional(),
});

export type PermissionResponse = z.infer<typeof permissionResponse>;

export type TimelineMessage =
  | ({ readonly type: "timeline" } & TimelineEntry)
  | { readonly type: "permission_requested"; readonly request: PermissionRequest }
  | { readonly type: "permission_resolved"; readonly requestId: string }
  | { readonly type: "turn_failed"; readonly error: string }
  | { readonly type: "turn_completed" | "turn_canceled" };

/** The label of chats that were created by the design editor. */
export const DESIGN_LABEL = "orvane.design";

/** The error that a busy chat returns for a message without `mayWait`. */
export const CHAT_BUSY =
  "This chat is still working or waiting for your answer. Answer it, wait or stop it, then send again.";

export interface FinishResult {
  readonly status: "idle" | "permission" | "timeout" | "error";
  /** Set if the user has stopped the last turn. */
  readonly isStopped?: boolean;
  readonly error?: string;
  readonly lastMessage: string;
}

export interface Overview {
  readonly workspaces: readonly Workspace[];
  readonly agents: readonly Agent[];
}

const toolServers = z.record(
  z.string(),
  z.object({ url: z.url(), headers: z.record(z.string(), z.string()).optional() }),
);

export type ToolServers = z.infer<typeof toolServers>;

const agentId = z.string();
/** Attached images, with their data in base64. */
const images = z.array(z.object({ data: z.string(), mimeType: z.string() })).optional();

/** The daemon's calls, with the schema of each call's parameters. */
export const CALLS = {
  getProvidersSnapshot: z.object({ cwd: z.string().optional() }),
  invokePluginRpc: z.object({ plugin: z.literal("orvane"), method: z.string(), input: z.unknown() }),
  openProject: z.object({ folder: z.string() }),
  renameProject: z.object({ projectId: z.string(), name: z.string().trim().min(1) }),
  deleteProject: z.object({ projectId: z.string() }),
  createAgent: z.object({
    /**
     * An id chosen by the caller. If a chat with this id exists, the call returns that chat, so it can be repeated
     * after a lost response.
     */
    id: z.uuid().optional(),
    provider: z.string(),
    cwd: z.string(),
    workspaceId: z.string().optional(),
    model: z.string().optional(),
    thinkingOptionId: z.string().optional(),
    modeId: z.string().optional(),
    systemPrompt: z.string().optional(),
    title: z.string().optional(),
    labels: z.record(z.string(), z.string()).optional(),
    mcpServers: toolServers.optional(),
    initialPrompt: z.string().optional(),
    images,
  }),
  importAgent: z.object({
    provider: z.string(),
    sessionId: z.string(),
    cwd: z.string(),
    workspaceId: z.string().optional(),
  }),
  fetchAgent: z.object({ agentId }),
  fetchAgents: z.object({}),
  setAgentMode: z.object({ agentId, modeId: z.string(), isFromPhone: z.boolean().optional() }),
  sendAgentMessage: userMessageSchema.extend({
    agentId,
    images,
    mcpServers: toolServers.optional(),
    /** Queues the message if a turn is running; otherwise a busy chat rejects it. */
    mayWait: z.boolean().optional(),
  }),
  subscribe: z.object({ agentId }),
  unsubscribe: z.object({ agentId }),
  fetchAgentTimeline: z.object({ agentId }),
  /** Reads a picture of the chat's folder. */
  fetchPicture: z.object({ agentId, path: z.string() }),
  waitForFinish: z.object({ agentId, timeoutMs: z.number() }),
  respondToPermission: z.object({ agentId, requestId: z.string(), response: permissionResponse }),
  cancelAgent: z.object({ agentId }),
};

export type CallName = keyof typeof CALLS;
export type CallParameters<Name extends CallName> = z.infer<(typeof CALLS)[Name]>;

interface Results {
  getProvidersSnapshot: { readonly entries: readonly ProviderEntry[] };
  invokePluginRpc: { readonly signedIn: boolean; readonly projectId: string | null };
  openProject: { readonly workspace: Workspace };
  createAgent: Agent;
  importAgent: Agent;
  sendAgentMessage: { readonly isWaiting: boolean };
  fetchAgent: Agent | null;
  fetchAgents: { readonly entries: readonly Agent[] };
  fetchAgentTimeline: { readonly entries: readonly TimelineEntry[] };
  fetchPicture: { readonly dataUrl: string };
  waitForFinish: FinishResult;
}

export type CallResult<Name extends CallName> = Name extends keyof Results ? Results[Name] : unknown;

export interface ServerInfo {
  readonly serverId: string;
  readonly version: string;
}

export type DaemonMessage =
  | ({ readonly kind: "server-info" } & ServerInfo)
  | ({ readonly kind: "overview" } & Overview)
  | { readonly kind: "timeline"; readonly agentId: string; readonly message: TimelineMessage }
  | { readonly kind: "result"; readonly id: number; readonly result: unknown }
  | { readonly kind: "error"; readonly id: number; readonly message: string };

/** A browser cannot set headers on a WebSocket, so the credential travels as a subprotocol with this prefix. */
export const CREDENTIAL_PROTOCOL = "credential.";
