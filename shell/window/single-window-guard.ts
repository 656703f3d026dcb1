import { ignored } from "@shared/errors/ignored";
import type { Browser } from "../host/browser";
import type { TargetInfo } from "../host/devtools-protocol";

/** How long a new window may stay blank before it is closed; on a busy computer its first request can take seconds. */
const BLANK_WINDOW_TIMEOUT_MS = 10_000;

/** Matches URLs that other windows may have: http(s), which `mayOpen` checks, blank pages, and the developer tools. */
const EXPECTED_ADDRESS = /^(https?:|about:|devtools:|$)/;

interface Options {
  /** The app's origin, the only one allowed in the main window. */
  readonly home: string;
  /** The origin of dialogs, the only one allowed in other windows. */
  readonly dialogs: string;
  /** Opens a URL in the user's default browser. */
  readonly openOutside: (address: string) => Promise<void>;
  /** Brings the main window forward. */
  readonly showWindow: () => void;
  readonly reportFailure: (message: string, detail: string) => void;
}

/** Confines the app to one window. External navigations and new windows are sent to the user's default browser. */
export class SingleWindowGuard {
  readonly #browser: Browser;
  readonly #options: Options;
  readonly #others = new Set<string>();

  constructor(browser: Browser, options: Options) {
    this.#browser = browser;
    this.#options = options;
    browser.devtools.on("Target.targetCreated", ({ targetInfo }) => {
      const { targetId, type, canAccessOpener } = targetInfo;
      if (type !== "page" || targetId === browser.pageId) return;
      this.#others.add(targetId);
      if (canAccessOpener) this.#ignoreInput(targetId).catch(ignored("the window is already closed"));
      setTimeout(() => this.#closeIfEmpty(targetId), BLANK_WINDOW_TIMEOUT_MS).unref();
      this.#closeIfInternalPage(targetInfo);
    });
    browser.devtools.on("Target.targetInfoChanged", ({ targetInfo }) => this.#closeIfInternalPage(targetInfo));
    browser.devtools.on("Target.targetDestroyed", ({ targetId }) => this.#others.delete(targetId));
  }

  /** Resolves to false unless the URL is http(s); rejects if the system cannot open it. */
  async openOutside(address: unknown): Promise<false | undefined> {
    if (typeof address !== "string" || !/^https?:\/\//i.test(address)) return false;
    await this.#options.openOutside(address);
    return undefined;
  }

  /** Opens a clicked link in the user's default browser, or in their mail program. */
  openLinkOutside(address: string): void {
    if (URL.canParse(address) && new URL(address).origin === this.#options.home) return;
    const isMail = /^mailto:/i.test(address);
    (isMail ? this.#options.openOutside(withoutAttachments(address)) : this.openOutside(address)).catch((error) =>
      this.#options.reportFailure("The link could not be opened", `${error.message}. The address is ${address}`),
    );
  }

  /**
   * Whether the frame may navigate to this URL. If not, opens the URL in the user's default browser. Iframes are
   * unrestricted.
   */
  mayOpen({ address, frameId }: { readonly address: URL; readonly frameId: string }): boolean {
    const isOther = this.#others.has(frameId);
    if (frameId !== this.#browser.pageId && !isOther) return true;
    if (address.origin === (isOther ? this.#options.dialogs : this.#options.home)) return true;
    // When the user clicks a notification whose document has been reloaded, the browser opens the app in a new window.
    if (address.origin === this.#options.home) this.#options.showWindow();
    else this.openLinkOutside(address.href);
    if (isOther) this.#close(frameId);
    return false;
  }

  /** Closes the full browser windows that open for internal pages such as history or settings. */
  #closeIfInternalPage({ targetId, url }: TargetInfo): void {
    if (this.#others.has(targetId) && !EXPECTED_ADDRESS.test(url)) this.#close(targetId);
  }

  /**
   * Disables user input in a window that can access its opener. The opener may be an iframe with a bot's page, which
   * can write to the window while that is blank, and could show a fake password prompt there.
   */
  async #ignoreInput(targetId: string): Promise<void> {
    const { devtools } = this.#browser;
    const { sessionId } = await devtools.send("Target.attachToTarget", { targetId, flatten: true });
    await devtools.send("Input.setIgnoreInputEvents", { ignore: true }, sessionId);
  }

  /** Closes a window that an iframe opened and never navigated. */
  async #closeIfEmpty(targetId: string): Promise<void> {
    const found = await this.#browser.devtools
      .send("Target.getTargetInfo", { targetId })
      .catch(ignored("it is closed"));
    if (found && /^(about:blank.*)?$/.test(found.targetInfo.url)) this.#close(targetId);
  }

  #close(targetId: string): void {
    this.#browser.devtools.send("Target.closeTarget", { targetId }).catch(ignored("it is already closed"));
  }
}

/** Keeps only the text fields of a mail link, because some mail programs attach any local file that a link names. */
function withoutAttachments(link: string): string {
  const [recipient, ...fields] = link.split(/[?&]/);
  const texts = fields.filter((field) => /^(?:to|cc|bcc|subject|body)=/i.test(field));
  return [recipient, texts.join("&")].filter(Boolean).join("?");
}
