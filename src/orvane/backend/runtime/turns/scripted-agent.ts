import type { AgentEvent } from "@shared/runtime/events";
import type { RuntimeMessage, RuntimeMessageInfo, RuntimePart } from "@shared/runtime/messages";
import { vi } from "vitest";
import type { StreamFrame } from "@/lib/records/stream-frame";
import { subscribeToFrames } from "../../events/page-events";
import { type BotRecord, createBotRecord } from "../bots/bot-record";
import { setBots } from "../bots/registry";

type NewPart = RuntimePart extends infer Part
  ? Part extends RuntimePart
    ? Omit<Part, "messageID" | "sessionID">
    : never
  : never;

const SESSION = "ses";

/** A fake platform with one thread whose agent is driven by the test. Use it with fake timers. */
export class ScriptedAgent {
  readonly threadId: string;
  readonly bot: BotRecord;
  /** The frames emitted to the UI. */
  readonly frames: StreamFrame[] = [];
  /** The requests received, such as "POST prompt". */
  readonly requests: string[] = [];
  readonly messages: RuntimeMessage[] = [];
  /** The ids of the messages in each response to "GET messages". */
  readonly listed: string[][] = [];
  status = "running";
  /** Overrides the response to a request. Return undefined to use the default. */
  intercept: (request: string, query: URLSearchParams) => Response | Promise<Response> | undefined = () => undefined;
  #streams: ReadableStreamDefaultController<Uint8Array>[] = [];
  readonly #unsubscribe: () => void;

  constructor(threadId: string) {
    this.threadId = threadId;
    this.bot = createBotRecord({ project_id: `bot-${threadId}`, name: "Ada" });
    this.bot.sessions = [{ session_id: threadId, name: "Tea", status: "running" }];
    this.bot.agent = { name: "", description: "", prompt: "", model: null };
    setBots([this.bot]);
    vi.stubGlobal("fetch", (url: string, request: RequestInit = {}) => this.#respond(String(url), request));
    this.#unsubscribe = subscribeToFrames(({ frame }) => this.frames.push(frame));
  }

  stop(): void {
    this.#unsubscribe();
    vi.unstubAllGlobals();
  }

  /** The rows of the thread, as "Ada: text" or "you: text". */
  get rows(): string[] {
    return (this.bot.messages.get(this.threadId) ?? []).map((row) => {
      const text = row.kind === "text" ? row.text : row.kind === "options" ? row.card.title : row.kind;
      return `${row.role === "user" ? "you" : "Ada"}: ${text}`;
    });
  }

  /** The thread's turn events in order, such as "started" and "completed". */
  get turns(): string[] {
    return this.frames.flatMap((frame) =>
      frame.kind === "runtime" && frame.event.type.startsWith("turn.") ? frame.event.type.slice(5) : [],
    );
  }

  emit(event: AgentEvent): void {
    const record = new TextEncoder().encode(`data: ${JSON.stringify(event)}\n\n`);
    for (const stream of this.#streams) stream.enqueue(record);
  }

  /** Closes the open event streams. New ones can still be opened. */
  closeStreams(): void {
    for (const stream of this.#streams.splice(0)) stream.close();
  }

  emitBusy(): void {
    this.emit({ type: "session.status", properties: { sessionID: SESSION, status: { type: "busy" } } });
  }

  emitIdle(): void {
    this.emit({ type: "session.idle", properties: { sessionID: SESSION } });
  }

  emitError(message: string, name = "AgentError"): void {
    this.emit({ type: "session.error", properties: { sessionID: SESSION, error: { name, data: { message } } } });
  }

  /** Creates or updates a message and emits its events. */
  writeMessage(id: string, info: Partial<RuntimeMessageInfo> = {}, ...parts: NewPart[]): void {
    const known = this.messages.find((message) => message.info.id === id);
    const created = known?.info.time.created ?? Date.now() + this.messages.length;
    const next: RuntimeMessage = {
      info: {
        id,
        sessionID: SESSION,
        role: "assistant",
        ...known?.info,
        ...info,
        time: { created, ...known?.info.time, ...info.time },
      },
      parts: [...(known?.parts ?? [])],
    };
    const full = parts.map((part): RuntimePart => ({ ...part, messageID: id, sessionID: SESSION }));
    const message = {
      ...next,
      parts: [...next.parts.filter((part) => !full.some((other) => other.id === part.id)), ...full],
    };
    if (known) this.messages[this.messages.indexOf(known)] = message;
    else this.messages.push(message);
    this.emit({ type: "message.updated", properties: { sessionID: SESSION, info: message.info } });
    for (const part of full) this.emit({ type: "message.part.updated", properties: { sessionID: SESSION, part } });
  }

  /** Writes a completed text message. With `finish` "tool-calls", the turn continues. */
  writeReply(id: string, text: string, finish = "stop"): void {
    this.writeMessage(id, {}, { id: `${id}-text`, type: "text", text });
    this.writeMessage(id, { finish, time: { created: this.#createdAt(id), completed: this.#createdAt(id) + 1 } });
  }

  #createdAt(id: string): number {
    return this.messages.find(({ info }) => info.id === id)?.info.time.created ?? 0;
  }

  async #respond(url: string, request: RequestInit): Promise<Response> {
    const { method = "GET" } = request;
    const { pathname, searchParams } = new URL(url);
    const name = `${method} ${pathname.split("/").at(-1)}`;
    this.requests.push(name);
    const intercepted = await this.intercept(name, searchParams);
    if (intercepted) return intercepted;
    if (name === "GET event") return this.#openStream(request.signal);
    if (name === "POST start") {
      this.status = "running";
      const sandbox = { external_id: `box${this.threadId}` };
      return Response.json({ stage: "ready", sandbox, opencode_session_id: SESSION });
    }
    if (name === `GET ${this.threadId}`) return Response.json({ status: this.status });
    if (name === "GET sessions") return Response.json(this.bot.sessions);
    if (name === "GET messages") return this.#listMessages(Number(searchParams.get("limit")));
    if (name === "POST prompt") return Response.json(this.#takePrompt(String(request.body)));
    return Response.json({});
  }

  #listMessages(limit: number): Response {
    const messages = this.messages.slice(-limit);
    this.listed.push(messages.map(({ info }) => info.id));
    return Response.json(messages);
  }

  #takePrompt(body: string): RuntimeMessageInfo {
    const id = `u${this.messages.length}`;
    const parts: NewPart[] = JSON.parse(body).parts;
    this.writeMessage(id, { role: "user" }, ...parts.map((part, index) => ({ ...part, id: `${id}-${index}` })));
    this.emitBusy();
    const info = this.messages.at(-1)?.info;
    if (!info) throw new Error("The message was not stored");
    return info;
  }

  #openStream(signal: AbortSignal | null | undefined): Response {
    const body = new ReadableStream<Uint8Array>({
      start: (stream) => {
        this.#streams.push(stream);
        signal?.addEventListener("abort", () => {
          this.#streams = this.#streams.filter((other) => other !== stream);
        });
      },
    });
    this.emit({ type: "server.connected", properties: {} });
    return new Response(body, { headers: { "content-type": "text/event-stream" } });
  }
}
