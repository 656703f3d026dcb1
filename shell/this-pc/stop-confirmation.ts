import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import type { FromWorker } from "@shared/this-pc/worker-messages";

const TIMEOUT_MS = 6000;

type StopStatus = Pick<LocalComputerStatus, "stopping" | "stopConfirmed" | "inputsReleased" | "survivors">;

/** Whether the worker has confirmed the latest Stop, and what it left behind. */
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

  /** Waits for the worker to confirm the stop of a thread or, without one, of the whole computer. */
  begin(thread: string | undefined): void {
    this.#end(null);
    this.#awaited = { thread, timer: setTimeout(this.#onTimeout, TIMEOUT_MS) };
  }

  /** Call it for a stop while no worker runs. */
  confirm(): void {
    this.#end(true);
  }

  /** Call it when the worker has ended: a stop that is still awaited was not confirmed. */
  fail(): void {
    if (!this.#awaited) return;
    this.#end(false);
    this.#inputsReleased = false;
  }

  /** Call it when the user goes on, so that the outcome of an earlier stop is no longer of interest. */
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
