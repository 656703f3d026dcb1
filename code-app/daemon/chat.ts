import {
  type Agent,
  type AgentRecord,
  type CallParameters,
  CHAT_BUSY,
  DESIGN_LABEL,
  type FinishResult,
  type PermissionRequest,
  type PermissionResponse,
  type TimelineItem,
  type TimelineMessage,
  type ToolServers,
  type UserMessage,
  type Workspace,
} from "@shared/code/daemon-protocol";
import { reasonOf } from "@shared/errors/reason";
import { resolveChoice } from "./engine/providers";
import { runTurn, TurnMemory } from "./engine/turn";
import { readPicture } from "./pictures";
import type { PlatformSignIn } from "./platform-sign-in";
import type { Timeline } from "./timeline";

interface ChatOptions {
  readonly record: AgentRecord;
  readonly timeline: Timeline;
  readonly workspace: Workspace;
  readonly toolServers: ToolServers;
  readonly signIn: PlatformSignIn;
  /**
   * Called to persist and announce a change of the agent's record or workspace. Returns false if it could not be
   * persisted, for example on a full disk.
   */
  readonly onChange: () => boolean;
}

type MessageOptions = Partial<Pick<CallParameters<"sendAgentMessage">, "images" | "mcpServers">>;

const LONGEST_TIMER_MS = 2 ** 31 - 1;

/** An agent's chat: its timeline, its running turn and the request that the turn is waiting for. */
export class Chat {
  readonly record: AgentRecord;
  readonly timeline: Timeline;
  readonly #options: ChatOptions;
  readonly #memory = new TurnMemory();
  /** The chat's tool servers. They are never persisted, because their headers contain keys. */
  #toolServers: ToolServers;
  readonly #listeners = new Set<(message: TimelineMessage) => void>();
  #turn: { readonly abort: AbortController; readonly ended: Promise<void> } | undefined;
  #isClosed = false;
  #open: { readonly request: PermissionRequest; readonly settle: (response: PermissionResponse) => void } | undefined;

  constructor(options: ChatOptions) {
    this.#options = options;
    this.#toolServers = options.toolServers;
    this.record = options.record;
    this.timeline = options.timeline;
    if (this.record.status !== "running") return;
    this.record.status = "idle";
    this.#append({ type: "error", message: "The daemon ended during this turn. Send the message again to retry." });
  }

  snapshot(): Agent {
    return { ...this.record, pendingPermissions: this.#open ? [this.#open.request] : [] };
  }

  subscribe(listener: (message: TimelineMessage) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** Reads a picture from the chat's project folder, for replies that show it. Returns a data URL. */
  readPicture(path: string): Promise<string> {
    return readPicture(this.#options.workspace.folder, path);
  }

  setMode(modeId: string, isFromPhone = false): void {
    const { provider, currentModeId, modeBeforePhone = currentModeId } = this.record;
    this.record.currentModeId = resolveChoice({ provider, modeId }).currentModeId;
    this.record.modeBeforePhone = isFromPhone ? modeBeforePhone : undefined;
    this.#options.onChange();
  }

  hasMessage(id: string): boolean {
    const isSent = this.timeline.entries().some(({ item }) => item.type === "user_message" && item.id === id);
    return isSent || this.record.queue?.some((message) => message.id === id) === true;
  }

  get isWorking(): boolean {
    return this.#turn !== undefined;
  }

  /** Starts a turn with this message. If tool servers are given, they replace the chat's current ones. */
  send(message: UserMessage, { mcpServers: toolServers = this.#toolServers, images = [] }: MessageOptions = {}): void {
    if (this.#turn) throw new Error(CHAT_BUSY);
    this.#toolServers = toolServers;
    this.#append({ type: "user_message", ...message });
    this.record.status = "running";
    this.#options.onChange();
    const abort = new AbortController();
    this.#turn = { abort, ended: this.#run(message, images, abort.signal) };
  }

  /** Queues a message until the running turn has ended. Throws if it cannot be stored. */
  enqueue(message: UserMessage): void {
    const before = this.record.queue;
    this.record.queue = [...(before ?? []), message];
    if (this.#options.onChange()) return;
    this.record.queue = before;
    throw new Error("The message could not be stored on the computer. Make room on its disk, then send it again.");
  }

  /** Sends the first queued message, if there is one. */
  sendNext(): void {
    const [next, ...rest] = this.record.queue ?? [];
    if (!next || this.#isClosed) return;
    this.record.queue = rest;
    try {
      this.send(next);
    } catch (error) {
      this.record.queue = [next, ...rest];
      this.#appendEnd({ type: "error", message: reasonOf(error) });
    }
  }

  respond(requestId: string, response: PermissionResponse): void {
    if (this.#open?.request.id !== requestId) throw new Error("This request is no longer open");
    const { request, settle } = this.#open;
    // Remember only rules that the request itself suggested, regardless of what the response contains.
    const isAlways = response.behavior === "allow" && response.updatedPermissions?.length;
    if (isAlways) this.#options.workspace.allowed.push(...(request.suggestions ?? []).flatMap(({ rules }) => rules));
    this.#open = undefined;
    this.#appendAnswer(request, response);
    this.#options.onChange();
    this.#emit({ type: "permission_resolved", requestId });
    settle(response);
  }

  /** Cancels the running turn. Resolves once the turn and its command have ended. */
  async cancel(): Promise<void> {
    this.#turn?.abort.abort();
    if (this.#open) this.respond(this.#open.request.id, { behavior: "deny" });
    await this.#turn?.ended;
  }

  /** Cancels the running turn and prevents new ones. */
  async close(): Promise<void> {
    this.#isClosed = true;
    await this.cancel();
  }

  async waitForFinish(timeoutMs: number): Promise<FinishResult> {
    const isWorking = () => this.#turn !== undefined && !this.#open;
    if (isWorking()) {
      await new Promise<void>((resolve) => {
        const finish = () => {
          clearTimeout(timer);
          unsubscribe();
          resolve();
        };
        const timer = setTimeout(finish, Math.min(timeoutMs, LONGEST_TIMER_MS));
        const unsubscribe = this.subscribe(() => isWorking() || finish());
      });
    }
    const lastMessage = this.timeline.lastReply();
    if (this.#turn) return { status: this.#open ? "permission" : "timeout", lastMessage };
    const last = this.timeline.entries().at(-1)?.item;
    return last?.type === "error"
      ? { status: "error", error: last.message, lastMessage }
      : { status: "idle", isStopped: last?.type === "stopped", lastMessage };
  }

  async #run(
    { text, files = [] }: UserMessage,
    images: NonNullable<MessageOptions["images"]>,
    signal: AbortSignal,
  ): Promise<void> {
    const { record, workspace, signIn, onChange } = this.#options;
    let ending: TimelineMessage = { type: "turn_completed" };
    try {
      const append = (item: TimelineItem) => this.#append(item);
      const ask = (request: Omit<PermissionRequest, "id">) => this.#requestPermission(request, signal);
      const tools = { toolServers: this.#toolServers, memory: this.#memory, signIn };
      await runTurn(text, { agent: record, workspace, files, images, ...tools, signal, append, ask });
    } catch (error) {
      ending = signal.aborted ? { type: "turn_canceled" } : { type: "turn_failed", error: reasonOf(error) };
      this.#appendEnd(signal.aborted ? { type: "stopped" } : { type: "error", message: reasonOf(error) });
    }
    this.#turn = undefined;
    record.status = "idle";
    onChange();
    this.#emit(ending);
    this.sendNext();
  }

  async #requestPermission(fields: Omit<PermissionRequest, "id">, signal: AbortSignal): Promise<PermissionResponse> {
    signal.throwIfAborted();
    const request = { ...fields, id: crypto.randomUUID() };
    const response = await new Promise<PermissionResponse>((settle) => {
      this.#open = { request, settle };
      this.#options.onChange();
      this.#emit({ type: "permission_requested", request });
    });
    signal.throwIfAborted();
    return response;
  }

  #append(item: TimelineItem): void {
    this.#emit({ type: "timeline", ...this.timeline.append(item) });
  }

  /**
   * Keeps a plan or a question in the timeline, because its card disappears: the user may want to correct a rejected
   * plan, or to look up what was approved. The design editor keeps the cards itself.
   */
  #appendAnswer({ id, kind, name, title, input }: PermissionRequest, response: PermissionResponse): void {
    if (kind === "tool" || this.record.labels[DESIGN_LABEL]) return;
    const status = response.behavior === "allow" ? "completed" : "canceled";
    const output = input.plan ?? Object.values(response.updatedInput?.answers ?? {}).join("\n");
    this.#appendEnd({ type: "tool_call", callId: id, name, status, detail: { type: "other", query: title, output } });
  }

  /** Adds an entry for how a request or turn ended. Emits it even if it cannot be written, as on a full disk. */
  #appendEnd(item: TimelineItem): void {
    this.#emit({ type: "timeline", ...this.timeline.append(item, { mayWait: true }) });
  }

  #emit(message: TimelineMessage): void {
    for (const listener of [...this.#listeners]) listener(message);
  }
}
