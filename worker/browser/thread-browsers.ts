import { createHash } from "node:crypto";
import { rm } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";
import { ignored } from "@shared/errors/ignored";
import type { Download } from "playwright-core";
import { rejectOnAbort } from "../tools/reject-on-abort";
import { type ToolCall, type ToolContext, ToolError } from "../tools/tool";
import type { UserChrome } from "./chrome/user-chrome";
import { keepFocus } from "./keep-focus";
import { launchBrowser } from "./launch-browser";
import { trackOpeningTabs } from "./opening-tabs";
import { saveDownload } from "./save-download";
import { SignIns } from "./sign-ins";
import { ThreadBrowser } from "./thread-browser";

const BUSY_CHECK_MS = 5000;

/** The browsers of all threads. Each thread has its own profile, and can also use shared tabs of the user's browser. */
export class ThreadBrowsers {
  readonly signIns: SignIns;
  readonly #context: ToolContext;
  readonly #chrome: UserChrome;
  readonly #own = new Map<string, Promise<ThreadBrowser>>();
  readonly #borrowed = new Map<string, ThreadBrowser>();
  readonly #queues = new Map<string, Promise<unknown>>();

  constructor(context: ToolContext, chrome: UserChrome) {
    this.#context = context;
    this.#chrome = chrome;
    this.signIns = new SignIns(context);
  }

  /** Runs the jobs of a thread one at a time, because two jobs would interfere on the same page. */
  async runExclusively<Result>({ thread, signal }: ToolCall, job: () => Promise<Result>): Promise<Result> {
    const before = this.#queues.get(thread);
    const run = (async () => {
      await before?.catch(ignored("the caller of that job handles its error"));
      signal.throwIfAborted();
      const check = setInterval(
        () => this.#endBusyScript(thread).catch(ignored("no page is open, or the next check tries again")),
        BUSY_CHECK_MS,
      );
      const stopRendering = this.#borrowed.get(thread)?.renderInBackground();
      // A page that does not respond would otherwise block all later jobs, after the caller has stopped waiting.
      return Promise.race([job(), rejectOnAbort(signal)]).finally(() => {
        clearInterval(check);
        stopRendering?.();
      });
    })();
    this.#queues.set(thread, run);
    try {
      return await run;
    } finally {
      if (this.#queues.get(thread) === run) this.#queues.delete(thread);
    }
  }

  /** Returns the thread's current browser. Throws if none is open, unless `mayStart` is set. */
  async browserOf(thread: string, { mayStart = false } = {}): Promise<ThreadBrowser> {
    const borrowed = this.#borrowed.get(thread);
    await borrowed?.updateAddress();
    if (borrowed && !borrowed.isClosed) return borrowed;
    if (borrowed) {
      this.#borrowed.delete(thread);
      throw new ToolError(
        "NO_PAGE",
        "The user's browser tab is no longer connected: it shows a PDF, or they closed it or took it back. browser_use_chrome connects again; unless you have just opened a PDF, ask the user first. browser_use_orvane returns to your own browser.",
      );
    }
    const opened = this.#own.get(thread);
    const ready = await opened?.catch(ignored("a new browser is started below"));
    if (ready && !ready.isClosed) {
      await this.signIns.updateCookies(ready.context, this.#profileOf(thread));
      return ready;
    }
    if (!mayStart) throw new ToolError("NO_PAGE", "No page is open. Call browser_open with an address first.");
    const starting = this.#startBrowser(thread);
    this.#own.set(thread, starting);
    starting.catch(() => this.#own.delete(thread));
    return starting;
  }

  /** Switches the thread to the active tab of the user's own browser. */
  async borrowTab({ thread, signal }: ToolCall): Promise<ThreadBrowser> {
    const borrowed = this.#borrowed.get(thread);
    if (borrowed && !borrowed.isClosed) return borrowed;
    const { context, openingTabs } = await this.#chrome.takeTab(thread, signal);
    const browser = new ThreadBrowser(context, {
      isTheirs: true,
      isForbidden: (address) => this.#chrome.isAppPage(address),
      openingTabs,
      saveDownload: (download) => this.#saveDownload(download, thread),
    });
    this.#borrowed.set(thread, browser);
    return browser;
  }

  /** Detaches from the user's tabs and switches the thread back to its own browser. */
  async returnToOwnBrowser(thread: string): Promise<void> {
    this.#borrowed.delete(thread);
    await this.#chrome.release(thread);
  }

  /**
   * Detaches from the user's tabs after a stop. The thread does not switch to its own browser automatically: its next
   * call fails and explains why.
   */
  async releaseTabs(thread?: string): Promise<void> {
    const threads = thread === undefined ? [...this.#borrowed.keys()] : [thread];
    await Promise.all(threads.map((one) => this.#chrome.release(one)));
  }

  /** Closes a thread's browser and deletes its profile. */
  async forgetThread(thread: string): Promise<void> {
    this.#borrowed.delete(thread);
    await this.#chrome.forget(thread);
    await this.#closeOwnBrowser(thread);
    await rm(this.#profileOf(thread), { recursive: true, force: true });
  }

  /** Deletes the saved sign-ins, including the copies in the threads' profiles. */
  async clearSignIns(): Promise<void> {
    await Promise.all([...this.#own.keys()].map((thread) => this.#closeOwnBrowser(thread)));
    await rm(this.#profiles, { recursive: true, force: true });
    await this.signIns.clear();
  }

  async close(): Promise<void> {
    await Promise.allSettled([
      ...[...this.#own.keys()].map((thread) => this.#closeOwnBrowser(thread)),
      this.signIns.close(),
    ]);
  }

  /**
   * Terminates a script that blocks the page. Otherwise the thread's current job and all later ones would wait forever.
   */
  async #endBusyScript(thread: string): Promise<void> {
    const browser = this.#borrowed.get(thread) ?? this.#own.get(thread);
    await (await browser)?.tab.endBusyScript();
  }

  async #startBrowser(thread: string): Promise<ThreadBrowser> {
    const profile = this.#profileOf(thread);
    await this.signIns.copyToProfile(profile);
    const context = await keepFocus(() => launchBrowser(this.#context, profile));
    await this.signIns.updateCookies(context, profile);
    // A print dialog would block the page until the user closes it. The bot receives the text of the alert instead.
    await context.addInitScript(() => {
      window.print = () => alert("This page can't be printed here. Use browser_extract or browser_screenshot.");
    });
    return new ThreadBrowser(context, {
      isTheirs: false,
      openingTabs: await trackOpeningTabs(context),
      saveDownload: (download) => this.#saveDownload(download, thread),
    });
  }

  async #closeOwnBrowser(thread: string): Promise<void> {
    const browser = await this.#own.get(thread)?.catch(ignored("a browser that did not start needs no closing"));
    this.#own.delete(thread);
    await browser?.context.close();
  }

  /**
   * Saves a download. In a project, the file goes to a folder with a leading dot, which development tools ignore. Any
   * site can start a download and choose its name: a `conftest.py` among the project's files would run with the next
   * test.
   */
  async #saveDownload(download: Download, thread: string): Promise<string> {
    const project = this.#context.settings.threadFolders[thread]?.[0];
    if (!project) return saveDownload(download, join(homedir(), "Downloads"));
    return saveDownload(download, await this.#context.resolveAllowedPath(join(project, ".orvane/downloads"), thread));
  }

  get #profiles(): string {
    return join(this.#context.settings.start?.browserRoot ?? "", "thread-browsers");
  }

  #profileOf(thread: string): string {
    return join(this.#profiles, createHash("sha256").update(thread).digest("hex").slice(0, 20));
  }
}
