import { ignored } from "@shared/errors/ignored";
import type { RuntimeQuestion } from "@shared/runtime/events";
import type { RuntimeMessage } from "@shared/runtime/messages";
import type {
  LogRequest,
  PermissionReplyRequest,
  PromptRequest,
  QuestionReplyRequest,
  RevertRequest,
  SummarizeRequest,
} from "@shared/runtime/protocol";
import { RUNTIME_PATHS } from "@shared/runtime/protocol";
import { isRecord } from "@shared/values/is-record";
import { configuration } from "../configuration";
import { RuntimeNotReadyError } from "../errors";
import { fetchWhileDataArrives } from "../fetch-while-data-arrives";
import { eventRecords } from "../rest/event-records";
import { sandboxFetch } from "./sandbox-fetch";
import { currentRuntimeUrl } from "./session-runtimes";

/**
 * The result of a runtime call. Calls never reject: HTTP errors, network errors and timeouts are returned as `error`.
 */
export type RuntimeResult<Data> =
  | { readonly data: Data; readonly error?: undefined; readonly response: Response }
  | { readonly data?: undefined; readonly error: RuntimeFailure; readonly response?: Response };

interface RuntimeFailure {
  readonly name: string;
  readonly message: string;
}

interface OpenQuestion {
  readonly id: string;
  readonly sessionID?: string;
  readonly questions?: readonly RuntimeQuestion[];
}

interface InSession {
  readonly sessionID: string;
}

interface OfRequest {
  readonly requestID: string;
}

/** The session protocol of one thread's agent runtime. */
export interface RuntimeClient {
  /** Sends a prompt. Resolves once the message is stored; the turn's progress arrives as events. */
  prompt(request: InSession & PromptRequest): Promise<RuntimeResult<unknown>>;
  /** Fetches the newest messages, ordered oldest first. */
  messages(request: InSession & { readonly limit?: number }): Promise<RuntimeResult<readonly RuntimeMessage[]>>;
  abort(request: InSession): Promise<RuntimeResult<unknown>>;
  revert(request: InSession & RevertRequest): Promise<RuntimeResult<unknown>>;
  unrevert(request: InSession): Promise<RuntimeResult<unknown>>;
  summarize(request: InSession & SummarizeRequest): Promise<RuntimeResult<unknown>>;
  replyToPermission(request: OfRequest & PermissionReplyRequest): Promise<RuntimeResult<unknown>>;
  questions(): Promise<RuntimeResult<readonly OpenQuestion[]>>;
  replyToQuestion(request: OfRequest & QuestionReplyRequest): Promise<RuntimeResult<unknown>>;
  rejectQuestion(request: OfRequest): Promise<RuntimeResult<unknown>>;
  log(line: LogRequest): Promise<RuntimeResult<unknown>>;
  /**
   * Opens the runtime's event stream. Unlike the other methods it rejects on an HTTP error, with the status in the
   * error's `cause`.
   */
  events(options: { readonly signal: AbortSignal }): Promise<{ readonly stream: AsyncIterable<unknown> }>;
}

/** The number of messages that the runtime and the platform list for a thread: the newest ones. */
export const MAX_LISTED_MESSAGES = 200;

const MIN_TIMEOUT_MS = 30_000;
const MAX_TIMEOUT_MS = 900_000;
/** The minimum upload speed that a prompt's timeout allows for, about 256 kbit/s. Prompts with images are large. */
const BYTES_PER_MS = 32;

/** The clients by runtime URL. All users of a runtime share one client and its event stream. */
const clients = new Map<string, RuntimeClient>();

export function getClientForUrl(runtimeUrl: string): RuntimeClient {
  if (!runtimeUrl) throw new Error("[opencode-sdk] getClientForUrl called without a url");
  const known = clients.get(runtimeUrl);
  if (known) return known;
  if (!configuration().getToken) {
    throw new Error(
      "[opencode-sdk] No auth token provider configured — call configureZendrel()/createZendrel() before talking to a " +
        "sandbox runtime.",
    );
  }
  const client = createClient(runtimeUrl);
  clients.set(runtimeUrl, client);
  return client;
}

/** The client of the session that became ready most recently. */
export function currentRuntimeClient(): RuntimeClient {
  const url = currentRuntimeUrl();
  if (!url) throw new RuntimeNotReadyError();
  return getClientForUrl(url);
}

function createClient(runtimeUrl: string): RuntimeClient {
  const list = <Item>(path: string, isItem: (item: unknown) => item is Item) => {
    const send = (signal: AbortSignal) => sandboxFetch(runtimeUrl + path, { signal }, { timeoutMs: MAX_TIMEOUT_MS });
    const sending = fetchWhileDataArrives(send, MIN_TIMEOUT_MS);
    return callRuntime(sending, (body) => (Array.isArray(body) ? body.filter(isItem) : []));
  };
  const post = (path: string, body: object = {}) => {
    const json = JSON.stringify(body);
    const request = { method: "POST", headers: { "content-type": "application/json" }, body: json };
    const timeoutMs = Math.min(MAX_TIMEOUT_MS, MIN_TIMEOUT_MS + Math.round(json.length / BYTES_PER_MS));
    return callRuntime(sandboxFetch(runtimeUrl + path, request, { timeoutMs }), (data) => data);
  };
  return {
    prompt: ({ sessionID, ...request }) => post(RUNTIME_PATHS.prompt(sessionID), request),
    messages: ({ sessionID, limit = MAX_LISTED_MESSAGES }) => list(RUNTIME_PATHS.messages(sessionID, limit), isMessage),
    abort: ({ sessionID }) => post(RUNTIME_PATHS.abort(sessionID)),
    revert: ({ sessionID, ...request }) => post(RUNTIME_PATHS.revert(sessionID), request),
    unrevert: ({ sessionID }) => post(RUNTIME_PATHS.unrevert(sessionID)),
    summarize: ({ sessionID, ...request }) => post(RUNTIME_PATHS.summarize(sessionID), request),
    replyToPermission: ({ requestID, ...request }) => post(RUNTIME_PATHS.permissionReply(requestID), request),
    questions: () => list(RUNTIME_PATHS.questions, isOpenQuestion),
    replyToQuestion: ({ requestID, ...request }) => post(RUNTIME_PATHS.questionReply(requestID), request),
    rejectQuestion: ({ requestID }) => post(RUNTIME_PATHS.questionReject(requestID)),
    log: (line) => post(RUNTIME_PATHS.log, line),
    events: ({ signal }) => openEvents(eventStreamBaseUrl(runtimeUrl) + RUNTIME_PATHS.events, signal),
  };
}

async function callRuntime<Data>(
  sending: Promise<Response>,
  read: (body: unknown) => Data,
): Promise<RuntimeResult<Data>> {
  let response: Response | undefined;
  try {
    response = await sending;
    const text = await response.text();
    if (response.ok) return { data: read(text ? JSON.parse(text) : {}), response };
    return { error: { name: "RuntimeRefusal", message: reasonOf(text) ?? statusText(response) }, response };
  } catch (error) {
    const { name, message } = error instanceof Error ? error : new Error(String(error));
    return { error: { name, message }, ...(response && { response }) };
  }
}

/**
 * The base URL of a runtime's event stream. Browsers allow six HTTP/1.1 connections per host and each event stream uses
 * one, so six open threads would block all other requests. A platform on the loopback interface therefore serves each
 * sandbox's events under a separate host name.
 */
export function eventStreamBaseUrl(runtimeUrl: string): string {
  const [, origin, path, sandboxId] = /^(http:\/\/127\.0\.0\.1)(.*\/p\/([^/]+)\/.*)$/.exec(runtimeUrl) ?? [];
  return origin ? `http://events-${sandboxId}.localhost${path}` : runtimeUrl;
}

async function openEvents(url: string, signal: AbortSignal): Promise<{ stream: AsyncIterable<unknown> }> {
  const response = await sandboxFetch(url, { headers: { accept: "text/event-stream" }, signal });
  if (!response.ok || !response.body) {
    const reason = reasonOf(await response.text().catch(ignored("the status then describes the error", "")));
    throw new Error(`The event stream was refused: ${statusText(response)}${reason ? ` (${reason})` : ""}`, {
      cause: { status: response.status },
    });
  }
  return { stream: eventsOf(response.body) };
}

async function* eventsOf(body: ReadableStream<Uint8Array>): AsyncGenerator<unknown> {
  for await (const record of eventRecords(body)) yield JSON.parse(record);
}

function isMessage(item: unknown): item is RuntimeMessage {
  return isRecord(item) && isRecord(item.info) && typeof item.info.id === "string" && Array.isArray(item.parts);
}

function isOpenQuestion(item: unknown): item is OpenQuestion {
  return isRecord(item) && typeof item.id === "string";
}

function reasonOf(text: string): string | undefined {
  try {
    const { message, error } = JSON.parse(text);
    return [message, error].find((reason) => typeof reason === "string" && reason !== "");
  } catch {
    return undefined;
  }
}

function statusText(response: Response): string {
  return `HTTP ${response.status} ${response.statusText}`.trim();
}
