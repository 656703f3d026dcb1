import { setTimeout as sleep } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";
import type { BridgePlan } from "./bridge-plan";
import type { Browser } from "./browser";
import { clearHistoryAfterLoads } from "./clear-history";
import { guardClose, PAGE_OBJECTS } from "./close-guard";
import { type ConsoleLine, listenToConsole } from "./console-lines";
import type { WindowBounds } from "./devtools-protocol";
import { keyPressEvents } from "./key-press";
import { PageMessages } from "./page-messages";
import { suppressBrowserUi } from "./suppress-browser-ui";
import type { SystemWindow } from "./system-desktop";
import { type FitBounds, WindowHiding } from "./window-hiding";
import type { Rectangle, WindowPlace } from "./window-place";

export type { Rectangle, WindowPlace } from "./window-place";

export interface WindowEvents {
  readonly moved: (place: WindowPlace) => void;
  readonly maximized: (isMaximized: boolean) => void;
  readonly crashed: (reason: string, code: number) => void;
  /** A new document has started loading; the previous document's subscriptions are gone. */
  readonly documentOpened: (address: string) => void;
  readonly documentLoaded: () => void;
  readonly consoleLine: (line: ConsoleLine) => void;
  /** The page asked to open a URL in a new window. */
  readonly linkOpened: (address: string) => void;
  readonly closed: () => void;
}

export interface Page {
  readonly origin: string;
  /** The name of the global that holds the bridge object. */
  readonly bridge: string;
  readonly plan: BridgePlan;
  readonly events: WindowEvents;
}

/** How long closing waits for a page that does not respond. */
const UNLOAD_TIMEOUT_MS = 3000;
/**
 * Room for the title bar. On Linux, the window manager adds it above the window's bounds. The browser does not know its
 * height, so this is a little more than the usual ones.
 */
const TITLE_BAR_HEIGHT = process.platform === "linux" ? 40 : 0;

/** The app's window. `messages` is the channel to the page inside it. */
export class AppWindow {
  readonly messages: PageMessages;
  /** The DevTools session of the window's page. */
  readonly session: string;
  readonly #browser: Browser;
  readonly #hiding = new WindowHiding(this);
  #isMaximized = false;
  #hidesOnClose = false;

  private constructor(browser: Browser, session: string) {
    this.#browser = browser;
    this.session = session;
    this.messages = new PageMessages(browser.devtools, session);
  }

  /** Attaches a DevTools session to the browser's window. Call this before the window loads the app. */
  static async attach(browser: Browser): Promise<AppWindow> {
    const { devtools, pageId } = browser;
    const { sessionId } = await devtools.send("Target.attachToTarget", { targetId: pageId, flatten: true });
    return new AppWindow(browser, sessionId);
  }

  /** Installs the bridge for pages of `origin` only. Register all channel handlers before calling this. */
  async prepare({ origin, bridge, plan, events }: Page): Promise<void> {
    const { devtools, pageId } = this.#browser;
    this.#listen(events);
    const source = `(${suppressBrowserUi})(${JSON.stringify({ isMac: process.platform === "darwin" })})`;
    await Promise.all([
      devtools.send("Page.enable", {}, this.session),
      devtools.send("Log.enable", {}, this.session),
      devtools.send("Page.addScriptToEvaluateOnNewDocument", { source }, this.session),
      this.messages.install({ frameId: pageId, origin, bridge, plan }, (signal) => {
        if (signal.kind === "link") events.linkOpened(signal.address);
        else this.#emitPlacement(events);
      }),
    ]);
  }

  async load(address: string): Promise<void> {
    const { errorText } = await this.#browser.devtools.send("Page.navigate", { url: address }, this.session);
    if (errorText) throw new Error(`${errorText} ${address}`);
  }

  /**
   * Returns the work areas of all screens, primary first, minus the height of the title bar, which is not part of the
   * window's bounds. Older browsers report only the window's current screen.
   */
  async workAreas(): Promise<Rectangle[]> {
    const { devtools } = this.#browser;
    try {
      const { screenInfos } = await devtools.send("Emulation.getScreenInfos", {}, this.session);
      const inOrder = [...screenInfos].sort((a, b) => Number(b.isPrimary) - Number(a.isPrimary));
      return inOrder.map((screen) => ({
        x: screen.availLeft,
        y: screen.availTop + TITLE_BAR_HEIGHT,
        width: screen.availWidth,
        height: screen.availHeight - TITLE_BAR_HEIGHT,
      }));
    } catch {
      const expression = "[screen.availLeft, screen.availTop, screen.availWidth, screen.availHeight]";
      const { result } = await devtools.send("Runtime.evaluate", { expression, returnByValue: true }, this.session);
      const [x, y, width, height] = Array.isArray(result.value) ? result.value.map(Number) : [];
      return [
        { x: x ?? 0, y: (y ?? 0) + TITLE_BAR_HEIGHT, width: width ?? 0, height: (height ?? 0) - TITLE_BAR_HEIGHT },
      ];
    }
  }

  async readPlace(): Promise<WindowPlace> {
    const { bounds } = await this.#getWindow();
    const { left, top, width, height, windowState } = bounds;
    return { bounds: { x: left, y: top, width, height }, state: windowState };
  }

  async moveTo({ x, y, width, height }: Rectangle): Promise<void> {
    await this.#setBounds({ left: x, top: y, width, height });
  }

  async setState(state: WindowBounds["windowState"]): Promise<void> {
    await this.#setBounds({ windowState: state });
  }

  /** Maximises the window, or restores its normal size. */
  toggleMaximized(): Promise<void> {
    return this.#hiding.runInOrder(async () => {
      await this.setState((await this.readPlace()).state === "maximized" ? "normal" : "maximized");
    });
  }

  /** Opens a small popup centred on this window, for URLs that the host layer serves. */
  async openPopup(address: string, { width, height }: { width: number; height: number }): Promise<void> {
    const { bounds } = await this.readPlace();
    const x = Math.round(bounds.x + (bounds.width - width) / 2);
    const y = Math.round(bounds.y + (bounds.height - height) / 3);
    await this.openPopupAt(address, { x, y, width, height });
  }

  async openPopupAt(address: string, { x, y, width, height }: Rectangle): Promise<void> {
    const features = `noopener,popup,width=${width},height=${height},left=${x},top=${y}`;
    await this.messages.run(`void open(${JSON.stringify(address)}, "_blank", "${features}")`);
  }

  /** Returns the state of the page's microphone permission. */
  async microphonePermission(): Promise<"granted" | "denied" | "not-determined" | "unknown"> {
    const state = await this.messages.run(`navigator.permissions.query({ name: "microphone" }).then((p) => p.state)`);
    if (state === "granted" || state === "denied") return state;
    return state === "prompt" ? "not-determined" : "unknown";
  }

  /** Opens the microphone briefly to trigger the browser and system prompts; returns whether access was granted. */
  async requestMicrophone(): Promise<boolean> {
    const stop = "(stream) => stream.getTracks().map((track) => track.stop()).length > 0";
    const opened = `navigator.mediaDevices.getUserMedia({ audio: true }).then(${stop}, () => false)`;
    return (await this.messages.run(opened)) === true;
  }

  /**
   * Handles the close button. Call this once before `setHidesOnClose`. If `systemWindow` is undefined, hiding only
   * minimises the window. `fitBounds` places the window when it is shown again on other screens.
   */
  prepareHiding(systemWindow: SystemWindow | undefined, fitBounds: FitBounds): void {
    this.#hiding.systemWindow = systemWindow;
    this.#hiding.fitBounds = fitBounds;
    const closing = () => {
      if (this.#hidesOnClose) this.#hiding.hide().catch(ignored("the browser has exited"));
      return this.#hidesOnClose;
    };
    const { devtools, pageId } = this.#browser;
    guardClose({ devtools, session: this.session, pageId, messages: this.messages, closing });
  }

  /**
   * Chooses whether the close button hides the window instead of ending the app. A window that is hidden already stays
   * hidden, because GNOME removes the tray whenever the screen is locked. Starting the app again shows it.
   */
  setHidesOnClose(hidesOnClose: boolean): void {
    this.#hidesOnClose = hidesOnClose;
  }

  /** Raises and focuses the window, restoring it if it is minimised or hidden. */
  async bringForward(): Promise<void> {
    await this.#hiding.show();
    await this.#browser.devtools.send("Page.bringToFront", {}, this.session);
  }

  /** Whether the user has minimised the window or closed it into the tray. */
  async isOutOfSight(): Promise<boolean> {
    return this.#hiding.isHidden || (await this.readPlace()).state === "minimized";
  }

  /** Whether the keyboard focus is in this window or in a frame of it. */
  async hasFocus(): Promise<boolean> {
    return (await this.messages.run("document.hasFocus()").catch(ignored("the page is loading"))) === true;
  }

  /**
   * Fires `beforeunload` in the page, so that it can send its last messages. The browser does that only when the user
   * closes the window, not when the shell does. Resolves to whether the page wants the user to be asked first.
   */
  async fireBeforeUnload(): Promise<boolean> {
    const announced = this.messages.run(PAGE_OBJECTS).catch(ignored("the page is already gone"));
    return (await Promise.race([announced, sleep(UNLOAD_TIMEOUT_MS)])) === true;
  }

  get hidesOnClose(): boolean {
    return this.#hidesOnClose;
  }

  /** Closes the window as a click on its close button would. */
  async close(): Promise<void> {
    if (this.#hidesOnClose) return this.#hiding.hide();
    await this.fireBeforeUnload();
    await this.#browser.devtools.send("Target.closeTarget", { targetId: this.#browser.pageId });
  }

  /** Sets the badge on the app's icon, where the system supports one. */
  async setBadge(label: string): Promise<void> {
    await this.#browser.devtools.send("Browser.setDockTile", { badgeLabel: label });
  }

  /** Sets the colour that the browser may give the window's title bar. */
  async setThemeColor(color: string): Promise<void> {
    await this.messages.run(`document.querySelector("meta[name=theme-color]").content = ${JSON.stringify(color)}`);
  }

  async reload({ ignoreCache }: { readonly ignoreCache: boolean }): Promise<void> {
    await this.#browser.devtools.send("Page.reload", { ignoreCache }, this.session);
  }

  /** Simulates a key chord, such as "CmdOrCtrl+Z", in the focused field or frame. The key must be a letter. */
  async press(accelerator: string): Promise<void> {
    for (const event of keyPressEvents(accelerator)) {
      await this.#browser.devtools.send("Input.dispatchKeyEvent", event, this.session);
    }
  }

  async openDeveloperTools(): Promise<void> {
    await this.#browser.devtools.send("Target.openDevTools", { targetId: this.#browser.pageId });
  }

  async #emitPlacement(events: WindowEvents): Promise<void> {
    const place = await this.readPlace().catch(ignored("the window is closing"));
    if (!place || this.#hiding.isWithdrawn) return;
    const wasMaximized = this.#isMaximized;
    this.#isMaximized = place.state === "maximized";
    events.moved(place);
    if (wasMaximized !== this.#isMaximized) events.maximized(this.#isMaximized);
  }

  #getWindow() {
    return this.#browser.devtools.send("Browser.getWindowForTarget", { targetId: this.#browser.pageId });
  }

  async #setBounds(bounds: Partial<WindowBounds>): Promise<void> {
    const { windowId } = await this.#getWindow();
    await this.#browser.devtools.send("Browser.setWindowBounds", { windowId, bounds });
  }

  #listen(events: WindowEvents): void {
    const { devtools, pageId } = this.#browser;
    devtools.on("Target.targetCrashed", ({ targetId, status, errorCode }) => {
      if (targetId === pageId) events.crashed(status, errorCode);
    });
    devtools.on("Target.targetDestroyed", ({ targetId }) => {
      if (targetId === pageId) events.closed();
    });
    devtools.on("Page.frameNavigated", ({ frame }) => {
      if (frame.id === pageId) events.documentOpened(frame.url);
    });
    devtools.on("Page.loadEventFired", (_event, session) => {
      if (session === this.session) events.documentLoaded();
    });
    clearHistoryAfterLoads(devtools, this.session);
    listenToConsole(devtools, this.session, events.consoleLine);
  }
}
