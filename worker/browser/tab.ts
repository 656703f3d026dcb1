import { setTimeout as wait } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";
import type { CDPSession, Dialog, Page, Request } from "playwright-core";
import { untilStill } from "./page-controls";

/** An update that takes longer to begin belongs to the next observation. */
const QUIET_MS = 120;
const MAX_SETTLE_MS = 4000;

/** A page that polls or streams always has a request open. Older ones are not awaited. */
const MAX_REQUEST_MS = 2500;

const AWAITED_REQUESTS: ReadonlySet<string> = new Set(["document", "xhr", "fetch", "script", "stylesheet"]);

/** As long as browsers wait before they call a page unresponsive. */
const BUSY_MAX_MS = 10_000;

/** One tab that a thread works in, with what its page does by itself. */
export class Tab {
  /** Stable for the tab's life. */
  readonly id: string;
  readonly page: Page;
  /** A question of the page that blocks it until it is answered. */
  dialog: Dialog | undefined;
  /** What has been typed into the page's question. */
  dialogText: string | undefined;
  /** Grows with each document that the tab loads. */
  documents = 0;
  /** The open requests, with the time at which they began. */
  readonly #requests = new Map<Request, number>();
  readonly #alerts: string[] = [];
  #dialogListeners: (() => void)[] = [];
  /** Begun with the tab, because a page that is busy accepts none. */
  readonly #session: Promise<CDPSession | undefined>;

  constructor(id: string, page: Page) {
    this.id = id;
    this.page = page;
    this.#session = page.context().newCDPSession(page).catch(ignored("busy scripts can't be ended there"));
    page.on("dialog", (dialog) => this.#dialogOpened(dialog));
    page.on("request", (request) => {
      if (AWAITED_REQUESTS.has(request.resourceType())) this.#requests.set(request, Date.now());
      if (request.isNavigationRequest() && !request.frame().parentFrame()) this.documents++;
    });
    page.on("requestfinished", (request) => this.#requests.delete(request));
    page.on("requestfailed", (request) => this.#requests.delete(request));
  }

  /** Returns the messages that the page has shown since the last call. They only had a button to close them. */
  takeAlerts(): string[] {
    return this.#alerts.splice(0);
  }

  /** Runs an action, which ends early when the page asks a question: the page is blocked until that is answered. */
  async perform<Result>(action: () => Promise<Result>): Promise<Result | undefined> {
    const opened = this.#untilDialog();
    const running = action();
    running.catch(ignored("it fails later if the page closes while the question is open"));
    return Promise.race([running, opened.promise.then(() => undefined)]).finally(opened.stop);
  }

  /** Waits until the page has finished what an action set off: navigation, requests and changes of the document. */
  async settle(signal: AbortSignal): Promise<void> {
    const deadline = Date.now() + MAX_SETTLE_MS;
    while (Date.now() < deadline && !this.dialog && !this.page.isClosed()) {
      signal.throwIfAborted();
      const documents = this.documents;
      // A navigation ends the script, and the new document is awaited in turn.
      const still = () => this.page.evaluate(untilStill, [QUIET_MS, 1000] as const);
      await this.perform(() => Promise.race([still().catch(() => wait(50)), wait(deadline - Date.now())]));
      const isLoading = [...this.#requests.values()].some((start) => Date.now() - start < MAX_REQUEST_MS);
      if (!isLoading && documents === this.documents) return;
    }
  }

  /** Ends the running script if the page does not respond. */
  async endBusyScript(): Promise<void> {
    if (this.dialog || this.page.isClosed()) return;
    const responds = this.page.evaluate("true").catch(ignored("it is loading another page", true));
    if (!(await Promise.race([responds, wait(BUSY_MAX_MS, false)])))
      await (await this.#session)?.send("Runtime.terminateExecution");
  }

  #dialogOpened(dialog: Dialog): void {
    if (dialog.type() === "alert" || dialog.type() === "beforeunload") {
      if (dialog.message()) this.#alerts.push(dialog.message());
      dialog.accept().catch(ignored("the page has closed"));
      return;
    }
    this.dialog = dialog;
    for (const listener of this.#dialogListeners) listener();
  }

  #untilDialog(): { readonly promise: Promise<void>; readonly stop: () => void } {
    let listener = () => {};
    const promise = new Promise<void>((resolve) => {
      listener = resolve;
      if (this.dialog) resolve();
    });
    this.#dialogListeners.push(listener);
    return {
      promise,
      stop: () => {
        this.#dialogListeners = this.#dialogListeners.filter((other) => other !== listener);
      },
    };
  }
}
