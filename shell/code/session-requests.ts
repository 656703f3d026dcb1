import { Latch } from "./latch";

export type SessionOperation = "get" | "adopt" | "refresh" | "signout";

export interface SessionTokens {
  readonly access_token: string;
  readonly refresh_token: string;
}

const READ_BUDGET_MS = 15_000;
const NETWORK_BUDGET_MS = 30_000;
const MIN_REPLY_WAIT_MS = 1000;
const TIMEOUT = { error: "timeout" };

/** Sends session requests to the main page, which alone reads, refreshes and ends the sign-in session. */
export class SessionRequests {
  /** Open once the current document has reported its sign-in state. */
  readonly bridgeReady = new Latch();
  readonly #send: (request: object) => void;
  readonly #pending = new Map<unknown, (reply: unknown) => void>();
  #lastId = 0;

  constructor(send: (request: object) => void) {
    this.#send = send;
  }

  /** Resolves to the page's reply, or to a timeout error. A missing reply never means "signed out". */
  async requestSession(op: SessionOperation, tokens?: SessionTokens): Promise<unknown> {
    const deadline = Date.now() + (op === "get" ? READ_BUDGET_MS : NETWORK_BUDGET_MS);
    if (!(await this.bridgeReady.wait(deadline - Date.now()))) return TIMEOUT;
    const id = ++this.#lastId;
    return new Promise((resolve) => {
      const timer = setTimeout(() => this.reply(id, TIMEOUT), Math.max(deadline - Date.now(), MIN_REPLY_WAIT_MS));
      this.#pending.set(id, (reply) => {
        clearTimeout(timer);
        resolve(reply);
      });
      this.#send({ id, op, tokens });
    });
  }

  reply(id: unknown, reply: unknown): void {
    this.#pending.get(id)?.(reply ?? null);
    this.#pending.delete(id);
  }

  /** Ends pending requests with a timeout error, because the document that received them has been unloaded. */
  handleDocumentGone(): void {
    this.bridgeReady.close();
    for (const id of [...this.#pending.keys()]) this.reply(id, TIMEOUT);
  }
}
