import type { AgentEvent, PermissionReply, RuntimeQuestion } from "@shared/runtime/events";
import { newId } from "./conversation";

/** The selected answers for each question; undefined if the user skipped the request. */
export type Answers = readonly (readonly string[])[] | undefined;

/** The permission requests and questions that a turn is waiting on, until the user replies or the turn ends. */
export class OpenRequests {
  readonly #sessionID: string;
  readonly #permissions: Waiting<PermissionReply>;
  readonly #questions: Waiting<Answers>;

  constructor(sessionID: string, emit: (event: AgentEvent) => void) {
    this.#sessionID = sessionID;
    this.#permissions = new Waiting(emit, (requestID, reply) => ({
      type: "permission.replied",
      properties: { sessionID, requestID, reply },
    }));
    this.#questions = new Waiting(emit, (requestID, answers) => ({
      type: answers ? "question.replied" : "question.rejected",
      properties: { sessionID, requestID },
    }));
  }

  /** The "asked" events of all pending requests, replayed to new subscribers. */
  get askedEvents(): readonly AgentEvent[] {
    return [...this.#permissions.askedEvents, ...this.#questions.askedEvents];
  }

  /** The pending questions, in the format of `GET /question`. */
  get questions(): readonly { id: string; sessionID: string; questions: readonly RuntimeQuestion[] }[] {
    return this.#questions.askedEvents.flatMap(({ type, properties }) => (type === "question.asked" ? properties : []));
  }

  get isWaitingForPermission(): boolean {
    return this.#permissions.askedEvents.length > 0;
  }

  askPermission(permission: string, patterns: string[], signal: AbortSignal): Promise<PermissionReply> {
    const properties = { id: newId("per"), sessionID: this.#sessionID, permission, patterns };
    return this.#permissions.ask(properties.id, { type: "permission.asked", properties }, signal);
  }

  askQuestion(questions: RuntimeQuestion[], signal: AbortSignal): Promise<Answers> {
    const properties = { id: newId("que"), sessionID: this.#sessionID, questions };
    return this.#questions.ask(properties.id, { type: "question.asked", properties }, signal);
  }

  /** Returns false if the permission request is no longer pending. */
  decide(requestID: string, reply: PermissionReply): boolean {
    return this.#permissions.answer(requestID, reply);
  }

  /** Returns false if the question is no longer pending. */
  answer(requestID: string, answers: Answers): boolean {
    return this.#questions.answer(requestID, answers);
  }
}

class Waiting<Answer> {
  readonly #open = new Map<string, { readonly event: AgentEvent; readonly resolve: (answer: Answer) => void }>();
  readonly #emit: (event: AgentEvent) => void;
  readonly #answered: (id: string, answer: Answer) => AgentEvent;

  constructor(emit: (event: AgentEvent) => void, answered: (id: string, answer: Answer) => AgentEvent) {
    this.#emit = emit;
    this.#answered = answered;
  }

  get askedEvents(): readonly AgentEvent[] {
    return [...this.#open.values()].map(({ event }) => event);
  }

  ask(id: string, event: AgentEvent, signal: AbortSignal): Promise<Answer> {
    signal.throwIfAborted();
    return new Promise((resolve, reject) => {
      // Emit no reply event on abort: the user did not reply, and clients drop the request when the turn ends.
      const onAbort = () => {
        this.#open.delete(id);
        reject(signal.reason);
      };
      signal.addEventListener("abort", onAbort, { once: true });
      this.#open.set(id, {
        event,
        resolve: (answer) => {
          signal.removeEventListener("abort", onAbort);
          resolve(answer);
        },
      });
      this.#emit(event);
    });
  }

  answer(id: string, answer: Answer): boolean {
    const request = this.#open.get(id);
    if (!request) return false;
    this.#open.delete(id);
    this.#emit(this.#answered(id, answer));
    request.resolve(answer);
    return true;
  }
}
