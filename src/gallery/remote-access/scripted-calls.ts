export type Pace = "prompt" | "slow" | "out of order";

const SLOW_MS = 2500;

/**
 * Forwards the page's calls to a simulated shell. Unless the pace is "prompt", calls and responses are delayed, so the
 * shell may process a call that the page is no longer waiting for.
 */
export class ScriptedCalls {
  pace: Pace = "prompt";
  /** The error with which the next changing call is rejected. */
  nextFailure: string | undefined;
  /** The number of calls per channel. */
  readonly counts = new Map<string, number>();

  readonly #random: () => number;

  constructor(random: () => number = Math.random) {
    this.#random = random;
  }

  async runRead<Result>(channel: string, run: () => Result | Promise<Result>): Promise<Result> {
    this.counts.set(channel, (this.counts.get(channel) ?? 0) + 1);
    await this.#delayResponse();
    // Return a copy, as a real shell does.
    const result = structuredClone(await run());
    await this.#delayResponse();
    return result;
  }

  runChange<Result>(channel: string, run: () => Result | Promise<Result>): Promise<Result> {
    const failure = this.nextFailure;
    this.nextFailure = undefined;
    return this.runRead(channel, async () => {
      if (failure !== undefined) throw new Error(failure);
      return await run();
    }).catch((error: Error) => {
      throw new Error(`Error invoking remote method '${channel}': Error: ${error.message}`);
    });
  }

  async #delayResponse(): Promise<void> {
    if (this.pace === "prompt") return;
    const time = this.pace === "slow" ? SLOW_MS / 2 : this.#random() * SLOW_MS;
    await new Promise((resolve) => setTimeout(resolve, time));
  }
}
