import { reasonOf } from "@shared/errors/reason";
import { parseMessage } from "@shared/grammar/parse-message";
import type { AgentEvent } from "@shared/runtime/events";
import type { RuntimeError, RuntimeMessage, RuntimeMessageInfo } from "@shared/runtime/messages";
import type { PromptRequest } from "@shared/runtime/protocol";
import { z } from "zod";
import type { Computer } from "../computer/computer";
import type { Collection } from "../records/collection";
import { Conversation, INTERRUPTED } from "./conversation";
import type { Library } from "./library/library";
import { OpenRequests } from "./open-requests";
import { deriveTitle, readRequest } from "./request";
import type { ConversationOptions } from "./settings";
import { summarize } from "./summary";
import type { Toolbox } from "./tools/toolbox";
import { runTurn, TurnAborted, type TurnContext } from "./turn";

export const agentRecord = z.object({
  id: z.string(),
  computerId: z.string(),
  title: z.string().nullable(),
  /** Permission requests that the user answered with "always"; valid for this conversation only. */
  allowed: z.array(z.string()),
});

export type AgentRecord = z.infer<typeof agentRecord>;

/** Dependencies shared by all agents. */
export interface AgentDependencies {
  readonly folder: string;
  readonly records: Collection<AgentRecord>;
  readonly toolbox: Toolbox;
  readonly library: Library;
  readonly pause: () => number;
  readonly computer: (id: string) => Computer | undefined;
  /** Returns the options passed to `Agents.open`; undefined until the conversation has been opened. */
  readonly options: (sessionID: string) => ConversationOptions | undefined;
  readonly emit: (computerId: string, event: AgentEvent) => void;
}

const STOPPED: RuntimeError = { name: "MessageAbortedError", data: { message: "Stopped" } };

const KEEP_AWAKE_INTERVAL_MS = 500;

/** The agent of one conversation. It runs a turn whenever messages are waiting. */
export class Agent {
  readonly conversation: Conversation;
  readonly requests: OpenRequests;
  #record: AgentRecord;
  readonly #dependencies: AgentDependencies;
  readonly #emit: (event: AgentEvent) => void;
  #waiting: RuntimeMessage[] = [];
  /** The model that the latest prompt requested, for the turn that processes the waiting messages. */
  #waitingModel: Model | undefined;
  /** The callbacks that resolve `waitUntilAnswered`, by message id. */
  readonly #awaitedAnswers = new Map<string, () => void>();
  #turn: { readonly controller: AbortController; readonly ended: Promise<void> } | undefined;

  constructor(record: AgentRecord, dependencies: AgentDependencies) {
    this.#record = record;
    this.#dependencies = dependencies;
    this.#emit = (event) => dependencies.emit(record.computerId, event);
    this.conversation = new Conversation(dependencies.folder, record.id, this.#emit, {
      onReply: (reply) => dependencies.options(record.id)?.onReply(reply),
      onRevert: (hidden) => dependencies.options(record.id)?.onRevert(hidden),
    });
    this.requests = new OpenRequests(record.id, this.#emit);
  }

  get computerId(): string {
    return this.#record.computerId;
  }

  get isWorking(): boolean {
    return this.#turn !== undefined;
  }

  /** Resolves when no turn is running. */
  async waitUntilIdle(): Promise<void> {
    while (this.#turn) await this.#turn.ended;
  }

  /** Resolves when the agent has answered the message, even if it goes on with other messages. */
  async waitUntilAnswered(messageID: string): Promise<void> {
    const answered = new Promise<void>((resolve) => this.#awaitedAnswers.set(messageID, resolve));
    await Promise.race([answered, this.waitUntilIdle()]);
    this.#awaitedAnswers.delete(messageID);
  }

  /** Stores a message and starts a turn for it, or adds it to the running turn. */
  prompt({ parts, model }: PromptRequest, isFromUser = true, messageID?: string): RuntimeMessageInfo {
    const isFirst = this.conversation.messages.length === 0;
    const message = this.conversation.add({ role: "user" }, parts, messageID);
    if (!this.#tryAnswerQuestion(message)) this.#waiting.push(message);
    this.#waitingModel = model;
    if (isFirst || !this.#record.title) this.#updateTitle(message);
    if (!this.#turn) this.#startTurn(model, isFirst && isFromUser);
    return message.info;
  }

  /** Emits an error event for a prompt that was rejected, so that clients stop waiting for a reply. */
  emitPromptRejected(message: string): void {
    const sessionID = this.#record.id;
    const error = { name: "PromptRefusedError", data: { message } };
    this.#emit({ type: "session.error", properties: { sessionID, error } });
    // Clients treat an error as the end of the turn, so report that the running turn is still busy.
    if (this.#turn) this.#emit({ type: "session.status", properties: { sessionID, status: { type: "busy" } } });
  }

  /** Starts a turn that replaces the history with a summary. Returns false if a turn is already running. */
  summarize(model: Model | undefined): boolean {
    if (this.#turn) return false;
    this.#startTurn(model, false, summarize);
    return true;
  }

  /** Aborts the turn and everything it runs. The default error means that the user stopped it. */
  async stop(error = STOPPED): Promise<void> {
    this.#waiting = [];
    this.#turn?.controller.abort(new TurnAborted(error));
    await this.#turn?.ended;
  }

  /**
   * Stops the turn if it has taken this message. Otherwise returns false and only withdraws the message by removing its
   * parts, because the turn belongs to other messages.
   */
  async stopMessage(messageID: string): Promise<boolean> {
    const isOther = ({ info }: RuntimeMessage) => info.id !== messageID;
    if (this.conversation.messages.every(isOther)) return false; // it has not been sent yet
    if (this.#waiting.every(isOther)) return this.stop().then(() => true);
    this.#waiting = this.#waiting.map((message) => (isOther(message) ? message : { ...message, parts: [] }));
    return false;
  }

  #startTurn(model: Model | undefined, greets: boolean, respond?: typeof summarize): void {
    const controller = new AbortController();
    const ended = this.#runTurn(controller, model, greets, respond)
      .catch((error) => this.#fail(error))
      .finally(() => {
        this.#turn = undefined;
        if (this.#waiting.length > 0) this.#startTurn(this.#waitingModel, false);
      });
    this.#turn = { controller, ended };
  }

  async #runTurn(
    controller: AbortController,
    model: Model | undefined,
    greets: boolean,
    respond?: typeof summarize,
  ): Promise<void> {
    const { toolbox, library, pause } = this.#dependencies;
    const computer = this.#dependencies.computer(this.#record.computerId);
    const options = this.#dependencies.options(this.#record.id);
    if (!options || !computer) throw new Error("No bot works on this computer");
    const settings = options.settings();
    // Also drop the waiting messages: their turn would wake the computer again.
    const release = keepAwake(computer, () => void this.stop(INTERRUPTED));
    const turn: TurnContext = {
      conversation: this.conversation,
      requests: this.requests,
      computer,
      settings,
      workspace: options.workspace(),
      toolbox,
      library,
      pause,
      greets,
      model: model ?? parseModelId(settings.model),
      signal: controller.signal,
      emit: this.#emit,
      takeMessages: () => this.#waiting.splice(0),
      onAnswered: (messageID) => this.#awaitedAnswers.get(messageID)?.(),
      allowed: {
        has: (request) => this.#record.allowed.includes(request),
        add: (request) => this.#persist({ allowed: [...this.#record.allowed, request] }),
      },
    };
    await runTurn(turn, respond).finally(release);
    if (!controller.signal.aborted) options.onTurnEnd();
  }

  /**
   * Reports that a turn could not start. Drops the waiting messages, because they would start the next turn at once.
   */
  #fail(thrown: unknown): void {
    const sessionID = this.#record.id;
    console.error(`[agent] A turn of ${sessionID} failed:`, thrown);
    this.#waiting = [];
    const error = { name: "AgentError", data: { message: reasonOf(thrown) } };
    this.#emit({ type: "session.error", properties: { sessionID, error } });
    this.#emit({ type: "session.idle", properties: { sessionID } });
  }

  /**
   * Uses a plain text message as the answer to an open question, and returns true. A message that is a recognised
   * request skips the question instead.
   */
  #tryAnswerQuestion(message: RuntimeMessage): boolean {
    const { questions } = this.requests;
    const { from, text, pasted } = readRequest(message);
    if (!questions[0] || from !== "user") return false;
    if (text && parseMessage(text, pasted).tasks.length === 0) return this.requests.answer(questions[0].id, [[text]]);
    for (const { id } of questions) this.requests.answer(id, undefined);
    return false;
  }

  #updateTitle(message: RuntimeMessage): void {
    const title = deriveTitle(readRequest(message));
    if (title === (this.#record.title ?? "")) return;
    this.#persist({ title });
    const { id } = this.#record;
    this.#emit({ type: "session.updated", properties: { sessionID: id, info: { id, title } } });
    this.#dependencies.options(id)?.onTitle(title);
  }

  #persist(change: Partial<AgentRecord>): void {
    this.#record = { ...this.#record, ...change };
    this.#dependencies.records.put(this.#record.id, this.#record);
  }
}

type Model = NonNullable<PromptRequest["model"]>;

/** Splits a model id such as "provider/model" at the first slash. */
function parseModelId(model: string): Model {
  const slash = model.indexOf("/");
  return { providerID: model.slice(0, Math.max(slash, 0)) || "zendrel", modelID: model.slice(slash + 1) };
}

/** Keeps the computer from idling out during a turn, and calls `onSleep` if it is put to sleep explicitly. */
function keepAwake(computer: Computer, onSleep: () => void): () => void {
  let wasRunning = computer.state === "running";
  const watch = setInterval(() => {
    if (computer.state === "running") {
      wasRunning = true;
      void computer.wake();
    } else if (wasRunning) onSleep();
  }, KEEP_AWAKE_INTERVAL_MS);
  return () => clearInterval(watch);
}
