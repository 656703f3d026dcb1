import { ignored } from "@shared/errors/ignored";
import { Observable, useObservable } from "@/lib/observable/observable";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import { failedLoad, type Loaded } from "./loaded";

/**
 * A value with several sources: requests, and states that are pushed while a request is running. A source never
 * replaces the value of a newer source, whichever finishes first. Create one instance per subject, such as a path or an
 * id, so that a response cannot appear under another subject.
 */
export class LatestValue<Value> {
  readonly #state: Observable<{ readonly loaded: Loaded<Value> }>;
  /** The sequence number of the newest source. */
  #newest = 0;
  /** The sequence number of the source that set the current value. */
  #applied = 0;

  readonly #fallbackError: string | undefined;

  /** `fallbackError` is the message for an error that has none. */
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

  /** Sets the value and supersedes all running requests. */
  set(value: Value): void {
    this.#newest += 1;
    this.#apply(this.#newest, value);
  }

  /** Loads the value. Never rejects: a failure is part of `loaded`. */
  async load(read: () => Promise<Value>): Promise<void> {
    await this.request(read).catch(ignored("the state contains the error"));
  }

  /** Like `load`, for repeated reads: an earlier failure stays visible until the new outcome is known. */
  async poll(read: () => Promise<Value>): Promise<void> {
    await this.#request(read, false).catch(ignored("the state contains the error"));
  }

  /** Runs a request that returns the new value. Rejects if it fails, even if a newer value has superseded it. */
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
      // Compare with the applied source, not the newest: if responses are slower than the polling interval, there is
      // always a newer request.
      if (source > this.#applied) this.#change(failedLoad(error, this.loaded.value, this.#fallbackError));
      throw error;
    }
  }

  /** Ignores the results of all running requests. */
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
