import type { PermissionReply } from "./events";

/**
 * The paths of the session protocol between the page and a thread's agent runtime: JSON over HTTP, relative to the
 * runtime's base URL. Errors have a status of 400 or more and the body `{message}`. The event stream consists of
 * server-sent `data:` records, each an event or an envelope `{payload: event}`.
 */
export const RUNTIME_PATHS = {
  events: "/global/event",
  prompt: (sessionID: string) => `/session/${encodeURIComponent(sessionID)}/prompt`,
  messages: (sessionID: string, limit: number) => `/session/${encodeURIComponent(sessionID)}/messages?limit=${limit}`,
  abort: (sessionID: string) => `/session/${encodeURIComponent(sessionID)}/abort`,
  revert: (sessionID: string) => `/session/${encodeURIComponent(sessionID)}/revert`,
  unrevert: (sessionID: string) => `/session/${encodeURIComponent(sessionID)}/unrevert`,
  summarize: (sessionID: string) => `/session/${encodeURIComponent(sessionID)}/summarize`,
  permissionReply: (requestID: string) => `/permission/${encodeURIComponent(requestID)}/reply`,
  questions: "/question",
  questionReply: (requestID: string) => `/question/${encodeURIComponent(requestID)}/reply`,
  questionReject: (requestID: string) => `/question/${encodeURIComponent(requestID)}/reject`,
  log: "/log",
} as const;

/** The body of POST `prompt`. The response is the message's `RuntimeMessageInfo`, sent as soon as it is stored. */
export interface PromptRequest {
  readonly parts: readonly (
    | { readonly type: "text"; readonly text: string; readonly synthetic?: boolean }
    | { readonly type: "file"; readonly mime: string; readonly url: string; readonly filename?: string }
  )[];
  readonly model?: { readonly providerID: string; readonly modelID: string };
  readonly agent?: string;
}

/** The body of POST `revert`, which removes a message and all later ones from the history. */
export interface RevertRequest {
  readonly messageID: string;
}

export interface SummarizeRequest {
  readonly providerID?: string;
  readonly modelID?: string;
}

export interface PermissionReplyRequest {
  readonly reply: PermissionReply;
}

/** The body of POST `questionReply`: the selected answers for each question. */
export interface QuestionReplyRequest {
  readonly answers: readonly (readonly string[])[];
}

/** The body of POST `log`, which writes a line to the runtime's log. */
export interface LogRequest {
  readonly service: string;
  readonly level: "debug" | "info" | "warn" | "error";
  readonly message: string;
  readonly extra?: Readonly<Record<string, unknown>>;
}
