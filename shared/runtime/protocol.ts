import type { PermissionReply } from "./events";

/**
 * The session protocol between the page and a thread's agent runtime: JSON over HTTP, below the runtime's base address.
 * A failure answers a status of 400 or more with `{message}`. The event stream is a sequence of server-sent `data:`
 * records, each an event or an envelope `{payload: event}`.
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

/** POST `prompt`. Answered with the stored message's `RuntimeMessageInfo` as soon as it is stored. */
export interface PromptRequest {
  readonly parts: readonly (
    | { readonly type: "text"; readonly text: string; readonly synthetic?: boolean }
    | { readonly type: "file"; readonly mime: string; readonly url: string; readonly filename?: string }
  )[];
  readonly model?: { readonly providerID: string; readonly modelID: string };
  readonly agent?: string;
}

/** POST `revert`: takes this message and all after it out of the history. */
export interface RevertRequest {
  readonly messageID: string;
}

/** POST `summarize`. */
export interface SummarizeRequest {
  readonly providerID?: string;
  readonly modelID?: string;
}

/** POST `permissionReply`. */
export interface PermissionReplyRequest {
  readonly reply: PermissionReply;
}

/** POST `questionReply`: a list of texts for each question. */
export interface QuestionReplyRequest {
  readonly answers: readonly (readonly string[])[];
}

/** POST `log`: a line for the runtime's own log. */
export interface LogRequest {
  readonly service: string;
  readonly level: "debug" | "info" | "warn" | "error";
  readonly message: string;
  readonly extra?: Readonly<Record<string, unknown>>;
}
