import { reasonOf } from "@shared/errors/reason";
import { translate } from "@/lib/language/translate";
import { createResponseOrder } from "@/lib/loading/response-order";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError } from "@/lib/notices/notices";
import { Observable } from "@/lib/observable/observable";
import type { InventoryResponse } from "./computer-records";

export interface InventorySource<Computer> {
  readonly path: string;
  readonly read: (response: unknown) => InventoryResponse<Computer>;
  /** The message for an error response without a reason. It contains the HTTP status as `{code}`. */
  readonly failureKey: "vm.err.inventory" | "vm.err.cloudInventory" | "vm.err.vpsInventory";
}

export interface InventoryState<Computer> {
  /** The last response; undefined until the first. */
  readonly response: InventoryResponse<Computer> | undefined;
  /** Whether the list is loading. False for a reload after a change, which shows no loading state. */
  readonly isLoading: boolean;
  readonly loadError: string;
  /** The key of the computer that is being changed, and the name of the action. */
  readonly change: { readonly key: string; readonly action: string } | undefined;
  readonly changeError: string;
}

/** The computers of one kind that the workspace's bots own. One of them is changed at a time. */
export class ComputerInventory<Computer> {
  readonly state = new Observable<InventoryState<Computer>>({
    response: undefined,
    isLoading: true,
    loadError: "",
    change: undefined,
    changeError: "",
  });

  readonly #source: InventorySource<Computer>;
  readonly #order = createResponseOrder();

  constructor(source: InventorySource<Computer>) {
    this.#source = source;
  }

  get computers(): readonly Computer[] {
    return this.state.get().response?.instances ?? [];
  }

  /** Loads the list with a loading state. Returns the function that cancels the load. */
  load(): () => void {
    const controller = new AbortController();
    const { signal } = controller;
    const isCurrent = this.#order.beginRequest();
    this.#fetch(isCurrent, signal)
      .catch((failure) => {
        if (isCurrent() && !signal.aborted) this.state.change({ loadError: reasonOf(failure) });
      })
      .finally(() => {
        if (!signal.aborted) this.state.change({ isLoading: false });
      });
    this.state.change({ isLoading: true });
    return () => controller.abort();
  }

  /** Reloads the list after a change, without a loading state. Rejects if that fails; the old list then stays. */
  reload(): Promise<void> {
    return this.#fetch(this.#order.beginRequest());
  }

  async #fetch(isCurrent: () => boolean, signal?: AbortSignal): Promise<void> {
    const { path, read, failureKey } = this.#source;
    const response = await fetchLocalApi(path, { signal, errorText: (code) => translate(failureKey, { code }) });
    if (isCurrent() && !signal?.aborted)
      this.state.change({ response: this.mergeResponse(read(response)), loadError: "" });
  }

  /**
   * Runs an action that changes a computer. Does nothing while another computer is being changed. Never rejects: an
   * error is shown in the list or, if that is gone, in a notice with this `title`.
   */
  async runChange(key: string, action: string, title: string, work: () => Promise<void>): Promise<void> {
    if (this.state.get().change) return;
    this.state.change({ change: { key, action }, changeError: "" });
    try {
      await work();
    } catch (failure) {
      this.state.change({ changeError: reasonOf(failure) });
      if (!this.state.isObserved) showError(failure, { title, shownMs: Number.POSITIVE_INFINITY });
    }
    this.state.change({ change: undefined });
  }

  /** Adds data that the page already has to a response. Returns it unchanged by default. */
  protected mergeResponse(response: InventoryResponse<Computer>): InventoryResponse<Computer> {
    return response;
  }
}
