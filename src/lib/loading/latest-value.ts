import { ignored } from "@shared/errors/ignored";
import { Observable, useObservable } from "@/lib/observable/observable";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import { failedLoad, type Loaded } from "./loaded";

/**
 * A value with several sources: requests, and states that are pushed while a request runs. A source never replaces what
 * a newer one has set, in whatever order they finish. Use one instance for each subject, such as a path or an id: then
 * the response for one subject cannot show up under another.
 */
export class LatestValue<Value> {
  readonly #state: Observable<{ readonly loaded: Loaded<Value> }>;
  /** The number of the newest source. */
  #newest = 0;
  /** The number of the source that the value came from. */
  #applied = 0;

  readonly #fallbackError: string | undefined;

  /** `fallbackError` is the reason of an error without a message. */
  constructor(initial?: Value, fallbackError?: string) {
    this.#fallbackError = fallbackError;
    this.#state = new Observable<{ readonly loaded: Loaded<Value> }>({
      loaded: initial === undefined ? { status: "loading" } : { status: "loaded", value: initial },
    });
  }

  get state(): Observable<{ readonly loaded: Loaded<Value> }> {
    return this.#state;
  }

  get loaded(): Loaded<Value> {
    return this.#state.get().loaded;
  }

  /** Sets a value that is newer than the outcome of every request that runs. */
  set(value: Value): void {
    this.#newest += 1;
    this.#apply(this.#newest, value);
  }

  /** Reads the value. Never rejects: the state shows a failure. */
  async load(read: () => Promise<Value>): Promise<void> {
    await this.request(read).catch(ignored("the state shows it"));
  }

  /** Like `load`, for repeated reads: a failure stays on screen until the outcome is known. */
  async poll(read: () => Promise<Value>): Promise<void> {
    await this.#request(read, false).catch(ignored("the state shows it"));
  }

  /** Makes a call that returns the new value. Rejects if it fails, also if its outcome no longer counts. */
  request(call: () => Promise<Value>): Promise<Value> {
    return this.#request(call, true);
  }

  async #request(call: () => Promise<Value>, clearsFailure: boolean): Promise<Value> {
    this.#newest += 1;
    const source = this.#newest;
    const { status, value: known } = this.loaded;
    if (clearsFailure && status === "failed") {
      this.#change(known === undefined ? { status: "loading" } : { status: "loading", value: known });
    }
    try {
      const value = await call();
      if (source > this.#applied) this.#apply(source, value);
      return value;
    } catch (error) {
      // Not only the newest: with slow responses, a poll always has a newer one.
      if (source > this.#applied) this.#change(failedLoad(error, this.loaded.value, this.#fallbackError));
      throw error;
    }
  }

  /** Drops the outcomes of all running requests. */
  cancel(): void {
    this.#newest += 1;
    this.#applied = this.#newest;
  }

  #apply(source: number, value: Value): void {
    this.#applied = source;
    this.#change({ status: "loaded", value: reuseUnchanged(this.loaded.value, value) });
  }

  #change(loaded: Loaded<Value>): void {
    const next = reuseUnchanged(this.loaded, loaded);
    if (next !== this.loaded) this.#state.change({ loaded: next });
  }
}

export function useLatestValue<Value>(latest: LatestValue<Value>): Loaded<Value> {
  return useObservable(latest.state).loaded;
}
