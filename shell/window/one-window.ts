import type { Browser } from "../host/browser";
import type { TargetInfo } from "../host/devtools";

/** A busy computer may take seconds until a new window asks for its page. */
const EMPTY_LASTS_MS = 10_000;

/** What asks the network, and so passes `mayOpen`; what is still empty; and the developer's tools. */
const EXPECTED_ADDRESS = /^(https?:|about:|devtools:|$)/;

interface Ways {
  /** The app's own origin, for its one window. */
  readonly home: string;
  /** The only other windows are dialogs. */
  readonly dialogs: string;
  /** Shows a web address where the person reads web pages. */
  readonly openOutside: (address: string) => Promise<void>;
}

/** Keeps the app in its one window. What would leave it, or open another, goes to the person's own browser instead. */
export class OneWindow {
  readonly #browser: Browser;
  readonly #ways: Ways;
  readonly #others = new Set<string>();

  constructor(browser: Browser, ways: Ways) {
    this.#browser = browser;
    this.#ways = ways;
    browser.devtools.on("Target.targetCreated", ({ targetInfo }) => {
      const { targetId, type } = targetInfo;
      if (type !== "page" || targetId === browser.pageId) return;
      this.#others.add(targetId);
      setTimeout(() => this.#closeIfEmpty(targetId), EMPTY_LASTS_MS).unref();
      this.#closeIfBrowsersOwn(targetInfo);
    });
    browser.devtools.on("Target.targetInfoChanged", ({ targetInfo }) => this.#closeIfBrowsersOwn(targetInfo));
    browser.devtools.on("Target.targetDestroyed", ({ targetId }) => this.#others.delete(targetId));
  }

  /** Fails when the system has no program for it; false for what is no web address. */
  async openOutside(address: unknown): Promise<false | undefined> {
    if (typeof address !== "string" || !/^https?:\/\//i.test(address)) return false;
    await this.#ways.openOutside(address);
    return undefined;
  }

  /** For links that were pressed: there is nobody to tell when they lead nowhere. */
  leave(address: string): void {
    if (URL.canParse(address) && new URL(address).origin === this.#ways.home) return;
    this.openOutside(address).catch((problem) => console.warn(`[orvane] ${problem.message}`));
  }

  /** Whether a document may open there. Frames may show what they like. */
  mayOpen({ address, frameId }: { readonly address: URL; readonly frameId: string }): boolean {
    const isOther = this.#others.has(frameId);
    if (frameId !== this.#browser.pageId && !isOther) return true;
    if (address.origin === (isOther ? this.#ways.dialogs : this.#ways.home)) return true;
    this.leave(address.href);
    if (isOther) this.#close(frameId);
    return false;
  }

  /** For its history or its settings, the browser opens a window with all its bars. */
  #closeIfBrowsersOwn({ targetId, url }: TargetInfo): void {
    if (this.#others.has(targetId) && !EXPECTED_ADDRESS.test(url)) this.#close(targetId);
  }

  /** A frame can open a window and never show anything in it. */
  async #closeIfEmpty(targetId: string): Promise<void> {
    const found = await this.#browser.devtools.send("Target.getTargetInfo", { targetId }).catch(() => undefined);
    if (found && /^(about:blank.*)?$/.test(found.targetInfo.url)) this.#close(targetId);
  }

  #close(targetId: string): void {
    this.#browser.devtools.send("Target.closeTarget", { targetId }).catch(() => {
      // it has closed itself
    });
  }
}
