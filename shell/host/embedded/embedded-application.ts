import { randomBytes } from "node:crypto";
import { ignored } from "@shared/errors/ignored";
import { type AppWindow, grantPermissions, type Rectangle } from "../app-window";
import type { Browser } from "../browser";
import { type EmbeddedOptions, EmbeddedPage } from "./embedded-page";
import { addFrame } from "./in-embedded-page";

/** A page in a frame over the whole window. The frame ends with the main document; `mount` adds it again. */
export interface EmbeddedView {
  readonly page: EmbeddedPage;
  /** Adds a new hidden frame on the page's last route, in place of an earlier one. */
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
/** The name under which the main page's isolated world keeps the frame. */
const FRAME = "globalThis.orvaneFrame";
const REMOVE_FRAME = `${FRAME}?.getRootNode().host.remove()`;

/** Shows the pages of another application, which lives at `origin`, in one view and any number of small windows. */
export class EmbeddedApplication {
  readonly #browser: Browser;
  readonly #window: AppWindow;
  readonly #origin: string;
  /** The frames and windows that may show the origin, by frame id. */
  readonly #pages = new Map<string, EmbeddedPage>();
  /** Windows that are opening, by the secret path that they load first. */
  readonly #opening = new Map<string, (frameId: string) => void>();
  #prepared: Promise<unknown> | undefined;

  constructor(browser: Browser, window: AppWindow, origin: string) {
    this.#browser = browser;
    this.#window = window;
    this.#origin = origin;
  }

  /** Confines the origin to its own pages and those pages to the origin. Undefined for all other navigations. */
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
    const inOrder = async (step: () => Promise<unknown>) => {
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
        inOrder(async () => {
          await Promise.all([this.#prepare(), remove()]);
          const objectId = await messages.reference(`${FRAME} = (${addFrame})(${JSON.stringify(title)})`);
          const { node } = await devtools.send("DOM.describeNode", { objectId }, session);
          frameId = node.frameId ?? ""; // every frame element has one
          this.#pages.set(frameId, page);
          await messages.run(`void (${FRAME}.src = ${JSON.stringify(this.#origin + page.route)})`);
        }),
      setVisible: (isVisible) =>
        inOrder(() =>
          messages.run(
            `${FRAME}.togglePopover(${isVisible}), ${isVisible ? `window.focus(), ${FRAME}.contentWindow.focus()` : "window.focus()"}`,
          ),
        ),
      close: () => inOrder(remove),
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
    await page.attach(sessionId, targetId);
    await devtools.send("Page.navigate", { url: this.#origin + route }, sessionId);
    return {
      page,
      closed,
      async bounds() {
        const { left, top, width, height } = (await devtools.send("Browser.getWindowForTarget", { targetId })).bounds;
        return { x: left, y: top, width, height };
      },
      focus: () => void devtools.send("Page.bringToFront", {}, sessionId).catch(ignored("the window is closed")),
      close: () => void devtools.send("Target.closeTarget", { targetId }).catch(ignored("it is already closed")),
    };
  }

  /** A new window cannot be paused before its first page, so it starts on an empty one. Returns its target id. */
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

  /** From now on each new cross-site frame waits for the shell, so that ours gets its bridge before its scripts run. */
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
    this.#prepared = Promise.all([
      grantPermissions(devtools, this.#origin),
      devtools.send("Target.setAutoAttach", autoAttach, session),
    ]);
    return this.#prepared;
  }
}
