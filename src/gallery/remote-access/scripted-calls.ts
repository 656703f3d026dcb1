export type Pace = "prompt" | "slow" | "out of order";

const SLOW_MS = 2500;

/**
 * Carries the page's calls to a scripted shell. At any pace but "prompt", both the call and its answer take time, so the
 * shell may act on a call after the page has lost interest in it.
 */
export class ScriptedCalls {
  pace: Pace = "prompt";
  /** Rejects the next call that changes something with this sentence. */
  nextFailure: string | undefined;
  /** How often the page used each channel. */
  readonly counts = new Map<string, number>();

  readonly #random: () => number;

  constructor(random: () => number = Math.random) {
    this.#random = random;
  }

  async read<Result>(channel: string, run: () => Result | Promise<Result>): Promise<Result> {
    this.counts.set(channel, (this.counts.get(channel) ?? 0) + 1);
    await this.#travel();
    // The page gets a copy, as from a real shell.
    const result = structuredClone(await run());
    await this.#travel();
    return result;
  }

  change<Result>(channel: string, run: () => Result | Promise<Result>): Promise<Result> {
    const failure = this.nextFailure;
    this.nextFailure = undefined;
    return this.read(channel, async () => {
      if (failure !== undefined) throw new Error(failure);
      return await run();
    }).catch((error: Error) => {
      throw new Error(`Error invoking remote method '${channel}': Error: ${error.message}`);
    });
  }

  async #travel(): Promise<void> {
    if (this.pace === "prompt") return;
    const time = this.pace === "slow" ? SLOW_MS / 2 : this.#random() * SLOW_MS;
    await new Promise((resolve) => setTimeout(resolve, time));
  }
}
