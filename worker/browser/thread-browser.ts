import { setTimeout as wait } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";
import type { BrowserContext, Download, Page } from "playwright-core";
import { ToolError } from "../tools/tool";
import { keepFocus } from "./keep-focus";
import { type Observation, type ObservedTarget, observe } from "./observation";
import { Tab } from "./tab";

const OPENING_TIMEOUT_MS = 5000;
/** How long a call waits for downloads. The path of a slower download is in the result of a later call. */
const DOWNLOAD_TIMEOUT_MS = 10_000;

export interface ThreadBrowserOptions {
  /** Whether these are tabs of the user's own browser. */
  readonly isTheirs: boolean;
  /** Whether the page at this address is for the user only. */
  readonly isForbidden?: (address: string) => boolean;
  /** Saves a download and returns its path. */
  readonly saveDownload: (download: Download) => Promise<string>;
  /** Tabs that exist in the browser but whose pages are not ready yet. */
  readonly openingTabs: ReadonlySet<unknown>;
}

/**
 * The browser that a thread uses: either its own, or shared tabs of the user's browser. New tabs become the current
 * one.
 */
export class ThreadBrowser {
  readonly context: BrowserContext;
  /** Whether these are tabs of the user's own browser. */
  readonly isTheirs: boolean;
  isClosed = false;
  readonly tabs: Tab[] = [];
  #shown: Tab | undefined;
  readonly #observations = new Map<Tab, Observation>();
  readonly #isForbidden: ThreadBrowserOptions["isForbidden"];
  readonly #saveDownload: ThreadBrowserOptions["saveDownload"];
  readonly #openingTabs: ReadonlySet<unknown>;
  /** For the next tool result: the paths of saved downloads, and messages about failed or unfinished ones. */
  readonly #downloads: string[] = [];
  /** The downloads that the next tool result waits for, with their file names. */
  readonly #running = new Map<Promise<unknown>, string>();
  #lastTab = 0;
  #lastObservation = 0;

  constructor(context: BrowserContext, options: ThreadBrowserOptions) {
    this.context = context;
    this.isTheirs = options.isTheirs;
    this.#isForbidden = options.isForbidden;
    this.#saveDownload = options.saveDownload;
    this.#openingTabs = options.openingTabs;
    for (const page of context.pages()) this.#addTab(page);
    context.on("page", (page) => this.#addTab(page));
    context.once("close", () => {
      this.isClosed = true;
    });
  }

  /** Throws a `ToolError` if no page is open, if it has crashed, or if it is for the user only. */
  get tab(): Tab {
    const tab = this.#shown;
    if (!tab) throw new ToolError("NO_PAGE", "No page is open. Call browser_open with an address first.");
    if (tab.isCrashed) throw new ToolError("NO_PAGE", "The page has crashed. Open it again with browser_open.");
    this.#checkMayUse(tab.page.url());
    return tab;
  }

  /**
   * Waits until Playwright has reported all navigations that have already happened. Otherwise `tab` would check the
   * permission for the page's previous address.
   */
  async updateAddress(): Promise<void> {
    const tab = this.#shown;
    if (!tab || tab.isCrashed) return;
    const runScript = () => tab.page.evaluate("0");
    // A navigation first aborts the script. The next one runs in the new document, whose address is known by then.
    await tab.perform(() => runScript().catch(runScript)).catch(ignored("the page navigates again, or has closed"));
  }

  /**
   * Keeps the page, and any that opens meanwhile, rendered while the user looks at another tab, by means of a
   * screencast. Without it, clicks take seconds, and closed dialogs stay visible. Returns the function that ends it.
   */
  renderInBackground(): () => void {
    const isClosed = ignored("the page is closed");
    const rendered: Page[] = [];
    const render = (page: Page) => {
      rendered.push(page);
      page.screencast.start({ onFrame() {}, size: { width: 16, height: 16 } }).catch(isClosed);
    };
    if (this.#shown) render(this.#shown.page);
    this.context.on("page", render);
    return () => {
      this.context.off("page", render);
      for (const { screencast } of rendered) void screencast.stop().catch(isClosed);
    };
  }

  isShown(tab: Tab): boolean {
    return tab === this.#shown;
  }

  async open(url: string, isNewTab: boolean, signal: AbortSignal): Promise<void> {
    this.#checkMayUse(url);
    const shown = this.#shown;
    // Do not replace a forbidden page, which the user has opened in this tab.
    const needsTab = isNewTab || shown?.isCrashed || (shown && this.#isForbidden?.(shown.page.url()));
    const tab = (!needsTab && shown) || this.#addTab(await keepFocus(() => this.context.newPage()));
    this.#shown = tab;
    if (shown?.isCrashed) await shown.page.close();
    if (tab.dialog) await tab.dialog.dismiss().catch(ignored("the page is being left anyway"));
    tab.dialog = undefined;
    const load = () => tab.page.goto(url, { waitUntil: "domcontentloaded", timeout: 15_000, signal });
    await tab.perform(load).catch((error: Error) => {
      if (error.message.includes("Download is starting")) return this.#waitForDownload(url, signal);
      const reason = /net::(ERR_\w+)/.exec(error.message)?.[1];
      if (reason === "ERR_ABORTED") return; // The page navigated to another address.
      if (reason) throw new ToolError("FAILED", `${url} can't be opened (${reason}).`);
      if (error.name !== "TimeoutError") throw error;
    });
  }

  async showTab(pageId: string): Promise<void> {
    const tab = this.tabs.find(({ id }) => id === pageId);
    if (!tab) throw new ToolError("NOT_FOUND", `The tab "${pageId}" was not found. Call browser_tabs.`);
    this.#shown = tab;
    await keepFocus(() => tab.page.bringToFront());
  }

  /** Waits until the page is stable and observes it. Uses the new tab if an action has just opened one. */
  async observePage(signal: AbortSignal): Promise<Observation> {
    let tab: Tab;
    do {
      tab = this.tab;
      await tab.waitUntilSettled(signal);
      const deadline = Date.now() + OPENING_TIMEOUT_MS;
      while (this.#openingTabs.size > 0 && Date.now() < deadline) await wait(20, undefined, { signal });
      if (await tab.waitForResponse()) await tab.waitUntilSettled(signal);
    } while (tab !== this.tab);
    const observation = await observe(tab, `obs_${++this.#lastObservation}`, this.#observations.get(tab));
    signal.throwIfAborted(); // A later call may have observed the page since then.
    this.#observations.set(tab, observation);
    return observation;
  }

  /** Returns the target of a reference. Only references of a tab's latest observation are valid. */
  target(observationId: string | undefined, ref: string): { readonly tab: Tab; readonly target: ObservedTarget } {
    const all = [...this.#observations.values()];
    const observation = all.find(({ id, tab }) => (observationId ? id === observationId : tab === this.#shown));
    if (!observation) {
      throw new ToolError(
        "STALE_OBSERVATION",
        `The page has changed since ${observationId ?? "you looked"}. Use the references of the latest result, or call browser_observe.`,
      );
    }
    const target = observation.targets.find((one) => one.ref === ref);
    if (!target) throw new ToolError("NOT_FOUND", `[${ref}] was not found in ${observation.id}.`);
    return { tab: observation.tab, target };
  }

  /**
   * Returns the downloads since the last call. Waits a while for unfinished ones, because a click without any result
   * would look like a failure to the bot.
   */
  async takeDownloads(signal: AbortSignal): Promise<string[]> {
    const deadline = Date.now() + DOWNLOAD_TIMEOUT_MS;
    const isWaiting = ({ downloads, expectedDownloads }: Tab) => downloads < expectedDownloads;
    while (this.tabs.some(isWaiting) && Date.now() < deadline) await wait(20, undefined, { signal });
    for (const tab of this.tabs.filter(isWaiting)) {
      tab.expectedDownloads = tab.downloads;
      this.#downloads.push("The file is being downloaded");
    }
    if (this.#running.size > 0) {
      const timeout = wait(deadline - Date.now(), undefined, { signal, ref: false });
      await Promise.race([Promise.all(this.#running.keys()), timeout]);
    }
    const slow = Array.from(this.#running.values(), (name) => `${name} is being downloaded`);
    this.#running.clear();
    return [...this.#downloads.splice(0), ...slow];
  }

  async #waitForDownload(url: string, signal: AbortSignal): Promise<void> {
    const deadline = Date.now() + DOWNLOAD_TIMEOUT_MS;
    const hasStarted = () => this.#running.size + this.#downloads.length > 0;
    while (!hasStarted() && Date.now() < deadline) await wait(20, undefined, { signal });
    if (!hasStarted()) this.#downloads.push(`${url} is being downloaded`);
  }

  #checkMayUse(address: string): void {
    if (!this.#isForbidden?.(address)) return;
    throw new ToolError(
      "NOT_ALLOWED",
      "Orvane's own pages are for the user only. Open another page with browser_open, or ask the user.",
    );
  }

  #addTab(page: Page): Tab {
    const known = this.tabs.find((tab) => tab.page === page);
    if (known) return known;
    const tab = new Tab(`tab_${++this.#lastTab}`, page, this.isTheirs);
    this.tabs.push(tab);
    const before = this.#shown;
    this.#shown = tab;
    page.on("download", (download) => {
      tab.downloads++;
      const name = download.suggestedFilename();
      if (this.isTheirs) {
        // Do not save the file here, because the user's own browser saves it.
        this.#downloads.push(`${name} is being downloaded`);
        return;
      }
      const saving = this.#saveDownload(download)
        .then(
          (path) => this.#downloads.push(path),
          () => this.#downloads.push(`${name} could not be saved`),
        )
        .finally(() => this.#running.delete(saving));
      this.#running.set(saving, name);
    });
    page.once("close", () => {
      this.tabs.splice(this.tabs.indexOf(tab), 1);
      this.#observations.delete(tab);
      // Return to the previous tab, because a tab that was opened for a download closes itself.
      if (this.#shown === tab) this.#shown = this.tabs.find((other) => other === before) ?? this.tabs.at(-1);
    });
    return tab;
  }
}
