import type { AgentTarget, BotTarget } from "@shared/code/desktop-modules";
import { ignored } from "@shared/errors/ignored";
import type { EmbeddedApplication, EmbeddedView } from "../host/embedded/embedded-application";
import type { EmbeddedOptions, EmbeddedPage } from "../host/embedded/embedded-page";
import { CrashGuard } from "../window/crash-guard";
import { Latch } from "./latch";
import type { LoadedCode } from "./modules";

const SIGN_OUT_READY_MS = 20_000;
const SIGN_OUT_REPLY_MS = 30_000;

let lastSignOutId = 0;

interface ViewOptions {
  readonly route: string;
  readonly page: EmbeddedOptions;
  /** Called when the page keeps crashing and is no longer reloaded. */
  readonly onBroken: () => void;
}

/**
 * The code page in an iframe over the main window. The view outlives the iframe, which is lost with each main document
 * and each crash.
 */
export class CodeView {
  /** Open once the current document has registered its listeners. */
  readonly ready = new Latch();
  readonly #code: LoadedCode;
  readonly #view: EmbeddedView;
  readonly #crashes: CrashGuard;
  readonly #signOuts = new Map<unknown, Latch>();
  #isMounted = false;
  #isVisible = false;

  constructor(application: Pick<EmbeddedApplication, "createView">, code: LoadedCode, options: ViewOptions) {
    this.#code = code;
    this.#crashes = new CrashGuard({ reload: () => this.reload(), showCrashPage: options.onBroken });
    this.#view = application.createView("Orvane Code", options.route, {
      ...options.page,
      onLoading: () => this.#markLoading(),
      onCrash: () => this.#crashes.handleCrash(),
    });
  }

  get page(): EmbeddedPage {
    return this.#view.page;
  }

  get isVisible(): boolean {
    return this.#isVisible;
  }

  /** Adds the iframe to the main document, unless it is already there. */
  mount(): void {
    if (this.#isMounted) return;
    this.#isMounted = true;
    this.#view.mount().catch((error) => {
      this.#isMounted = false;
      console.warn("[code] load failed", error);
    });
    if (this.#isVisible) this.setVisible(true);
  }

  frameGone(): void {
    this.#isMounted = false;
    this.#markLoading();
  }

  reload(): void {
    this.frameGone();
    this.mount();
  }

  setVisible(isVisible: boolean): void {
    this.#isVisible = isVisible;
    this.#view.setVisible(isVisible).catch(ignored("the main page is loading, and `mount` applies it afterwards"));
  }

  close(): void {
    this.#code.agentInbox.remove(this.page.id);
    this.#code.linkInbox.remove(this.page.id);
    this.#view.close().catch(ignored("the frame has ended with its document"));
  }

  pageReady(): void {
    this.#crashes.handleLoad();
    this.ready.open();
    // Focus the new document: it does not inherit the focus of the empty iframe.
    if (this.#isVisible) this.setVisible(true);
  }

  openAgent(target: AgentTarget): void {
    if (this.#code.agentInbox.deliverOrQueue(this.page.id, target)) this.page.send("havrel:event:open-agent", target);
  }

  openBot(target: BotTarget): void {
    const channel = `havrel:event:${this.#code.orvaneLink.ORVANE_DEEP_LINK_EVENT}`;
    if (this.#code.linkInbox.deliverOrQueue(this.page.id, target)) this.page.send(channel, target);
  }

  /** Asks the page to clear its sign-ins. Resolves to whether the page confirmed it in time. */
  async signOut(): Promise<boolean> {
    if (!(await this.ready.wait(SIGN_OUT_READY_MS))) return false;
    const id = ++lastSignOutId;
    const done = new Latch();
    this.#signOuts.set(id, done);
    this.page.send("orvane-host:sign-out-request", id);
    return done.wait(SIGN_OUT_REPLY_MS).finally(() => this.#signOuts.delete(id));
  }

  signOutDone(id: unknown): void {
    this.#signOuts.get(id)?.open();
  }

  #markLoading(): void {
    this.ready.close();
    this.#code.agentInbox.loading(this.page.id);
    this.#code.linkInbox.loading(this.page.id);
  }
}
