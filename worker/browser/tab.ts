import { setTimeout as wait } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";
import type { CDPSession, Dialog, Frame, Page, Request } from "playwright-core";
import { ToolError } from "../tools/tool";
import { waitForUnchangedPage } from "./page-controls";

/** How long the document must be unchanged. Updates that start later are left to the next observation. */
const QUIET_MS = 120;
const MAX_SETTLE_MS = 4000;

/** The maximum age of requests to wait for. Pages that poll or stream always have an open request. */
const MAX_REQUEST_MS = 2500;

/** How long an observation waits for a page that does not respond. The whole call must end within 30 seconds. */
const MAX_RESPONSE_MS = 6000;

const AWAITED_REQUESTS: ReadonlySet<string> = new Set(["document", "xhr", "fetch", "script", "stylesheet"]);

const MAX_TITLE = 300;

/** Only the first alerts since the last observation are kept, because a page can show thousands. */
const MAX_ALERTS = 10;
const MAX_ALERT_LENGTH = 1000;

/** The time after which a page is treated as unresponsive. Browsers use the same limit. */
const BUSY_MAX_MS = 10_000;

/** A tab that a thread uses, with the page's dialogs, requests and navigations. */
export class Tab {
  /** An id that stays the same for the tab's lifetime. */
  readonly id: string;
  readonly page: Page;
  /** The page's open JavaScript dialog, which blocks the page until it is answered. */
  dialog: Dialog | undefined;
  /** The text in the open dialog's field. */
  dialogText = "";
  /** The number of documents that the tab has loaded. */
  documents = 0;
  /** Whether the page has crashed. Playwright can't load anything in its tab again. */
  isCrashed = false;
  /** The frame of the latest action, whose changes to wait for. Other frames, such as adverts, may never be still. */
  usedFrame: Frame | null = null;
  /** The number of downloads that have started. */
  downloads = 0;
  /** Exceeds `downloads` while a clicked link has requested a download that has not started yet. */
  expectedDownloads = 0;
  /** The start times of the open requests. */
  readonly #requests = new Map<Request, number>();
  /** The time at which the latest request ended. */
  #lastResponse = 0;
  readonly #alerts: string[] = [];
  /** Whether the tab belongs to the user's own browser. */
  readonly #isTheirs: boolean;
  #dialogListeners: (() => void)[] = [];
  /** The DevTools session. It is opened together with the tab, because a busy page accepts no new session. */
  readonly #session: Promise<CDPSession | undefined>;

  constructor(id: string, page: Page, isTheirs: boolean) {
    this.id = id;
    this.page = page;
    this.#isTheirs = isTheirs;
    this.#session = page.context().newCDPSession(page).catch(ignored("busy scripts can't be ended there"));
    page.once("crash", () => {
      this.isCrashed = true;
    });
    page.on("dialog", (dialog) => this.#dialogOpened(dialog));
    page.on("dialogclosed", (dialog) => {
      if (this.dialog === dialog) this.dialog = undefined; // The user has answered it.
    });
    page.on("request", (request) => {
      if (AWAITED_REQUESTS.has(request.resourceType())) this.#requests.set(request, Date.now());
      if (request.isNavigationRequest() && !request.frame().parentFrame()) this.documents++;
    });
    page.on("requestfinished", (request) => this.#requestEnded(request));
    page.on("requestfailed", (request) => this.#requestEnded(request));
  }

  /** Returns the beginning of the page's title, which can be megabytes long. */
  readTitle(): Promise<string> {
    return this.page.evaluate((length) => document.title.slice(0, length), MAX_TITLE);
  }

  /** Returns and clears the alerts that were closed automatically since the last call, because they need no answer. */
  takeAlerts(): string[] {
    return this.#alerts.splice(0);
  }

  /** The text of the open dialog. Browsers give none for a `beforeunload` dialog. */
  get question(): string {
    if (this.dialog?.type() !== "beforeunload") return this.dialog?.message() ?? "";
    return "Leave this page? Unsaved changes would be lost. Cancel stays on it.";
  }

  /** Throws a `ToolError` if the page has an open dialog, which blocks everything else. */
  requireNoDialog(): void {
    if (!this.dialog) return;
    const question = JSON.stringify(this.question);
    throw new ToolError("FAILED", `The page asks: ${question}. Answer that first; browser_observe shows how.`);
  }

  /**
   * Runs an action. Resolves early if the page opens a JavaScript dialog, which blocks it until the dialog is answered.
   */
  async perform<Result>(action: () => Promise<Result>): Promise<Result | undefined> {
    const opened = this.#untilDialog();
    const running = action();
    running.catch(ignored("it fails later if the page closes while the question is open"));
    return Promise.race([running, opened.promise.then(() => undefined)]).finally(opened.stop);
  }

  /** Waits until the page has processed an action: until navigation, requests and document changes have ended. */
  async waitUntilSettled(signal: AbortSignal): Promise<void> {
    const deadline = Date.now() + MAX_SETTLE_MS;
    const frames = new Set([this.page.mainFrame(), this.usedFrame ?? this.page.mainFrame()]);
    this.usedFrame = null;
    while (Date.now() < deadline && !this.dialog && !this.page.isClosed()) {
      signal.throwIfAborted();
      const documents = this.documents;
      // A navigation aborts the script; in that case wait for the new document too.
      const waitUntilStill = (frame: Frame) =>
        frame.evaluate(waitForUnchangedPage, [QUIET_MS, 1000] as const).catch(() => wait(50));
      const areStill = () => Promise.all(Array.from(frames, waitUntilStill));
      await this.perform(() => Promise.race([areStill(), wait(deadline - Date.now())]));
      const isLoading = [...this.#requests.values()].some((start) => Date.now() - start < MAX_REQUEST_MS);
      // The page may not have rendered the latest response yet.
      const hasJustLoaded = Date.now() - this.#lastResponse < QUIET_MS;
      if (!isLoading && !hasJustLoaded && documents === this.documents) return;
    }
  }

  /**
   * Waits for a slow server: until it responds, the browser runs no scripts in the old page. Returns whether that took
   * long, so that there is probably a new page. Throws a `ToolError` if the page still does not respond.
   */
  async waitForResponse(): Promise<boolean> {
    const start = Date.now();
    const responds = this.page.evaluate("true").catch(ignored("the new page has replaced the old one", true));
    const limit = wait(MAX_RESPONSE_MS, false, { ref: false });
    if ((await this.perform(() => Promise.race([responds, limit]))) === false) {
      throw new ToolError(
        "FAILED",
        "The page does not respond yet. Call browser_observe to wait for it, or open another one with browser_open.",
        "unknown",
      );
    }
    return Date.now() - start > 1000;
  }

  /** Ends the running script if the page does not respond. */
  async endBusyScript(): Promise<void> {
    if (this.dialog || this.page.isClosed()) return;
    const responds = this.page.evaluate("true").catch(ignored("the page is navigating", true));
    if (!(await Promise.race([responds, wait(BUSY_MAX_MS, false)])))
      await (await this.#session)?.send("Runtime.terminateExecution");
  }

  #requestEnded(request: Request): void {
    if (this.#requests.delete(request)) this.#lastResponse = Date.now();
  }

  #dialogOpened(dialog: Dialog): void {
    // In the user's own browser, all dialogs wait for an answer: the user may have caused them, and leaving a page
    // could discard what they have typed there.
    if (!this.#isTheirs && (dialog.type() === "alert" || dialog.type() === "beforeunload")) {
      const text = dialog.message().slice(0, MAX_ALERT_LENGTH);
      if (text && this.#alerts.length < MAX_ALERTS) this.#alerts.push(text);
      dialog.accept().catch(ignored("the page has closed"));
      return;
    }
    this.dialog = dialog;
    this.dialogText = dialog.defaultValue();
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
