import type { RuntimeError, RuntimeMessageInfo, RuntimePart } from "./messages";

/** A question from the agent to the user; its answer is a list of strings. */
export interface RuntimeQuestion {
  readonly header: string;
  readonly question: string;
  readonly options: readonly { readonly label: string; readonly description?: string }[];
}

/** An event on a runtime's event stream. Events that belong to a session carry its `sessionID`. */
export type AgentEvent =
  | EventOf<"server.connected", object>
  | EventOf<"server.heartbeat", object>
  | EventOf<"session.status", { sessionID: string; status: { type: "busy" | "retry" | "idle" } }>
  | EventOf<"session.idle", { sessionID: string }>
  | EventOf<"session.updated", { sessionID: string; info: { id: string; title: string } }>
  | EventOf<"session.error", { sessionID: string; error: RuntimeError }>
  | EventOf<"message.updated", { sessionID: string; info: RuntimeMessageInfo }>
  | EventOf<"message.removed", { sessionID: string; messageID: string }>
  | EventOf<"message.part.updated", { sessionID: string; part: RuntimePart }>
  | EventOf<
      "message.part.delta",
      { sessionID: string; messageID: string; partID: string; field: string; delta: string }
    >
  | EventOf<"permission.asked", { id: string; sessionID: string; permission: string; patterns: string[] }>
  | EventOf<"permission.replied", { sessionID: string; requestID: string; reply: PermissionReply }>
  | EventOf<"question.asked", { id: string; sessionID: string; questions: RuntimeQuestion[] }>
  | EventOf<"question.replied" | "question.rejected", { sessionID: string; requestID: string }>
  | EventOf<"lsp.updated", object>;

interface EventOf<Type extends string, Properties> {
  readonly type: Type;
  readonly properties: Readonly<Properties>;
}

export type PermissionReply = "once" | "always" | "reject";
