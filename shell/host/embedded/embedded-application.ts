import { randomBytes } from "node:crypto";
import { ignored } from "@shared/errors/ignored";
import type { AppWindow, Rectangle } from "../app-window";
import type { Browser } from "../browser";
import { clearHistoryAfterLoads } from "../clear-history";
import { type EmbeddedOptions, EmbeddedPage } from "./embedded-page";
import { addFrame } from "./in-embedded-page";

/**
 * A page in an iframe that covers the window. The iframe is lost when the main document unloads; call `mount` to add it
 * again.
 */
export interface EmbeddedView {
  readonly page: EmbeddedPage;
  /** Adds a new hidden iframe that loads the page's last route. Replaces the previous iframe. */
  mount(): Promise<void>;
  setVisible(isVisible: boolean): Promise<void>;
  close(): Promise<void>;
}

export interface EmbeddedWindow {
  readonly page: EmbeddedPage;
  readonly closed: Promise<void>;
  bounds(): Promise<Rectangle>;
  focus(): void;
  close(): void;
}

const OPEN_TIMEOUT_MS = 30_000;
/** The global variable of the isolated world that holds the iframe element. */
const FRAME = "globalThis.orvaneFrame";
const REMOVE_FRAME = `${FRAME}?.getRootNode().host.remove()`;

/**
 * Shows pages of another application, served at `origin`, in one view over the main window and any number of small
 * windows.
 */
export class EmbeddedApplication {
  readonly #browser: Browser;
  readonly #window: AppWindow;
  readonly #origin: string;
  /** The frames and windows that may load the application's origin, by frame id. */
  readonly #pages = new Map<string, EmbeddedPage>();
  /** Callbacks for windows that are opening, by the secret path that each loads first. */
  readonly #opening = new Map<string, (frameId: string) => void>();
  #prepared: Promise<unknown> | undefined;

  constructor(browser: Browser, window: AppWindow, origin: string) {
    this.#browser = browser;
    this.#window = window;
    this.#origin = origin;
  }

  /**
   * Whether a frame may navigate to an address: the application's frames only within its origin, and no other frame to
   * it. Undefined for navigations that do not involve the application.
   */
  mayOpen({ address, frameId }: { readonly address: URL; readonly frameId: string }): boolean | undefined {
    if (this.#pages.has(frameId)) return address.origin === this.#origin;
    return address.origin === this.#origin ? this.#opening.has(address.pathname) : undefined;
  }

  /** Responds to the first request of a window that is opening; undefined for every other request. */
  handleRequest(request: Request, frameId: string, background: string): Response | undefined {
    const arrived = this.#opening.get(new URL(request.url).pathname);
    arrived?.(frameId);
    return (
      arrived && new Response(`<html style="background:${background}">`, { headers: { "content-type": "text/html" } })
    );
  }

  createView(title: string, route: string, options: EmbeddedOptions): EmbeddedView {
    const { devtools } = this.#browser;
    const { messages, session } = this.#window;
    const page = new EmbeddedPage(devtools, this.#origin, route, options);
    let frameId = "";
    let queue: Promise<unknown> = Promise.resolve();
    const runInOrder = async (step: () => Promise<unknown>) => {
      queue = queue.then(step, step);
      await queue;
    };
    const remove = () => {
      this.#pages.delete(frameId);
      page.detach();
      return messages.run(REMOVE_FRAME);
    };
    return {
      page,
      mount: () =>
        runInOrder(async () => {
          await Promise.all([this.#prepare(), remove()]);
          const objectId = await messages.objectIdOf(`${FRAME} = (${addFrame})(${JSON.stringify(title)})`);
          const { node } = await devtools.send("DOM.describeNode", { objectId }, session);
          frameId = node.frameId ?? ""; // Every iframe element has a frame id.
          this.#pages.set(frameId, page);
          await messages.run(`void (${FRAME}.src = ${JSON.stringify(this.#origin + page.route)})`);
        }),
      setVisible: (isVisible) =>
        runInOrder(() =>
          messages.run(
            `${FRAME}.togglePopover(${isVisible}), ${isVisible ? `window.focus(), ${FRAME}.contentWindow.focus()` : "window.focus()"}`,
          ),
        ),
      close: () => runInOrder(remove),
    };
  }

  async openWindow(route: string, bounds: Rectangle, options: EmbeddedOptions): Promise<EmbeddedWindow> {
    const { devtools } = this.#browser;
    await this.#prepare();
    const targetId = await this.#openBlankWindow(bounds);
    const page = new EmbeddedPage(devtools, this.#origin, route, options);
    this.#pages.set(targetId, page);
    const closed = new Promise<void>((resolve) => {
      const unsubscribe = devtools.on("Target.targetDestroyed", (event) => {
        if (event.targetId !== targetId) return;
        unsubscribe();
        page.detach();
        this.#pages.delete(targetId);
        resolve();
      });
    });
    const { sessionId } = await devtools.send("Target.attachToTarget", { targetId, flatten: true });
    closed.then(clearHistoryAfterLoads(devtools, sessionId));
    await page.attach(sessionId, targetId);
    await devtools.send("Page.navigate", { url: this.#origin + route }, sessionId);
    const bringForward = async () => {
      const { windowId, bounds: current } = await devtools.send("Browser.getWindowForTarget", { targetId });
      if (current.windowState === "minimized")
        await devtools.send("Browser.setWindowBounds", { windowId, bounds: { windowState: "normal" } });
      await devtools.send("Page.bringToFront", {}, sessionId);
    };
    return {
      page,
      closed,
      async bounds() {
        const { left, top, width, height } = (await devtools.send("Browser.getWindowForTarget", { targetId })).bounds;
        return { x: left, y: top, width, height };
      },
      focus: () => void bringForward().catch(ignored("the window is closed")),
      close: () => void devtools.send("Target.closeTarget", { targetId }).catch(ignored("it is already closed")),
    };
  }

  /**
   * Opens a window with an empty page and returns its target id. DevTools cannot pause a new window before its first
   * page, and the bridge must be installed before the application loads.
   */
  async #openBlankWindow(bounds: Rectangle): Promise<string> {
    const path = `/${randomBytes(24).toString("base64url")}`;
    try {
      return await new Promise<string>((resolve, reject) => {
        this.#opening.set(path, resolve);
        setTimeout(() => reject(new Error("The window did not open")), OPEN_TIMEOUT_MS).unref();
        this.#window.openPopupAt(this.#origin + path, bounds).catch(reject);
      });
    } finally {
      this.#opening.delete(path);
    }
  }

  /**
   * Pauses each new cross-site iframe until the shell resumes it, so that the application's iframe gets its bridge
   * before its scripts run.
   */
  #prepare(): Promise<unknown> {
    if (this.#prepared) return this.#prepared;
    const { devtools } = this.#browser;
    const { session } = this.#window;
    devtools.on("Target.attachedToTarget", ({ sessionId, targetInfo: { targetId } }, from) => {
      if (from !== session) return;
      const release = async () => {
        await devtools.send("Runtime.runIfWaitingForDebugger", {}, sessionId);
        await devtools.send("Target.detachFromTarget", { sessionId }, session);
      };
      (this.#pages.get(targetId)?.attach(sessionId, targetId) ?? release()).catch(ignored("the frame is gone"));
    });
    const autoAttach = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true };
    this.#prepared = devtools.send("Target.setAutoAttach", autoAttach, session);
    return this.#prepared;
  }
}
