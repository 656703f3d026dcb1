import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import type { WorkerAction } from "@shared/this-pc/worker-messages";

const ACTION_LOG_LIMIT = 50;
/** The age after which an unfinished action is no longer displayed as the current one. */
const MAX_AGE_MS = 120_000;

/** Stores the latest actions of bots on this computer. */
export class ActionLog {
  #actions: readonly (WorkerAction & { readonly at: number })[] = [];

  get latest(): LocalComputerStatus["actions"] {
    return this.#actions.slice(-ACTION_LOG_LIMIT);
  }

  get current(): LocalComputerStatus["currentAction"] {
    const recent = Date.now() - MAX_AGE_MS;
    const action = this.#actions.findLast(({ phase, at }) => phase === "started" && at > recent);
    return action ? { label: action.label ?? "", thread: action.thread ?? null, since: action.at } : null;
  }

  /** Marks the unfinished actions as failed. Call this when the worker has exited. */
  failUnfinished(): void {
    this.#actions = this.#actions.map((action) =>
      action.phase === "started" ? { ...action, phase: "failed" } : action,
    );
  }

  /** Adds an action. The end of an action replaces the entry of its start. */
  add(action: WorkerAction): void {
    const entry = { ...action, at: Date.now() };
    const index = this.#actions.findIndex(({ id }) => id === action.id);
    this.#actions = index < 0 ? [...this.#actions, entry] : this.#actions.with(index, entry);
    if (this.#actions.length > 2 * ACTION_LOG_LIMIT) this.#actions = this.#actions.slice(-ACTION_LOG_LIMIT);
  }
}
