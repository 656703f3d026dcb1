import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import type { FromWorker } from "@shared/this-pc/worker-messages";

const TIMEOUT_MS = 6000;

type StopStatus = Pick<LocalComputerStatus, "stopping" | "stopConfirmed" | "inputsReleased" | "survivors">;

/** Tracks whether the worker has confirmed the latest stop, and which processes remained. */
export class StopConfirmation {
  readonly #onTimeout: () => void;
  #awaited: { readonly thread: string | undefined; readonly timer: NodeJS.Timeout } | undefined;
  #isConfirmed: boolean | null = null;
  #inputsReleased = true;
  #survivors: readonly number[] = [];

  /** `onTimeout` must call `fail` and end the worker. */
  constructor(onTimeout: () => void) {
    this.#onTimeout = onTimeout;
  }

  get status(): StopStatus {
    return {
      stopping: this.#awaited !== undefined,
      stopConfirmed: this.#isConfirmed,
      inputsReleased: this.#inputsReleased,
      survivors: this.#survivors,
    };
  }

  /**
   * Starts waiting for the worker to confirm the stop of a thread, or of the whole computer if `thread` is undefined.
   */
  begin(thread: string | undefined): void {
    this.#end(null);
    this.#awaited = { thread, timer: setTimeout(this.#onTimeout, TIMEOUT_MS) };
  }

  /** Confirms a stop immediately. Call this if no worker is running, because then no action is either. */
  confirm(): void {
    this.#end(true);
  }

  /** Call this when the worker has exited. A pending stop then counts as unconfirmed. */
  fail(): void {
    if (!this.#awaited) return;
    this.#end(false);
    this.#inputsReleased = false;
  }

  /** Call this when the user resumes, because the result of the earlier stop is no longer relevant. */
  forget(): void {
    this.#isConfirmed = null;
  }

  receive({ scope, halted, thread = "", survivors, releasedInputs }: Extract<FromWorker, { type: "halted" }>): void {
    const isDevice = scope === "device";
    this.#survivors = survivors;
    if (isDevice || !releasedInputs) this.#inputsReleased = releasedInputs;
    const isAwaited = isDevice ? halted : this.#awaited?.thread === thread;
    if (this.#awaited && isAwaited) this.#end(true);
  }

  dispose(): void {
    clearTimeout(this.#awaited?.timer);
  }

  #end(isConfirmed: boolean | null): void {
    clearTimeout(this.#awaited?.timer);
    this.#awaited = undefined;
    this.#isConfirmed = isConfirmed;
  }
}
