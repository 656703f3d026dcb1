import type { CompanionAccountState, CompanionState } from "@shared/bridge/remote-access";
import { ignored } from "@shared/errors/ignored";
import { createResponseOrder } from "@/lib/loading/response-order";
import { companionAccountBridge, companionBridge } from "../bridges";

type StatesListener = (companion: CompanionState | null, account: CompanionAccountState | null) => void;

/**
 * Reads the states of the companion and the account from the desktop. A read that overlaps with a change is dropped,
 * because it may be older than the response to the change.
 */
export class StateReader {
  readonly #order = createResponseOrder();
  readonly #onRead: StatesListener;
  #loading: Promise<void> | undefined;

  constructor(onRead: StatesListener) {
    this.#onRead = onRead;
  }

  /** Reads both states. Calls during a read share its request. Never rejects. */
  load(): Promise<void> {
    this.#loading ??= this.#read().finally(() => {
      this.#loading = undefined;
    });
    return this.#loading;
  }

  /**
   * Resolves with the result of a call that changes one of the states, and discards reads that overlap it, because they
   * may return the old state. Pass every such call through here.
   */
  async awaitChange<Result>(call: Promise<Result>): Promise<Result> {
    this.#order.supersedeRequests();
    try {
      return await call;
    } finally {
      this.#order.supersedeRequests();
    }
  }

  async #read(): Promise<void> {
    const isCurrent = this.#order.beginRequest();
    const [companion, account] = await Promise.all([
      companionBridge()?.state().catch(ignored("the next poll reads it again", null)),
      companionAccountBridge()?.state().catch(ignored("the next poll reads it again", null)),
    ]);
    if (isCurrent()) this.#onRead(companion ?? null, account ?? null);
  }
}
