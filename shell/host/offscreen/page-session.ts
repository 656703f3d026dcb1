import { ignored } from "@shared/errors/ignored";
import { BrowserGone, type DevTools } from "../devtools";

/** Generous, because large screenshots take long on a busy computer. */
const COMMAND_TIMEOUT_MS = 60_000;

interface Target {
  readonly targetId: string;
  readonly sessionId: string;
}

/**
 * A DevTools session with a page that it has opened. Every command rejects, instead of hanging, if the page crashes or
 * does not respond.
 */
export class PageSession {
  readonly #devtools: DevTools;
  readonly #target: Target;
  readonly #subscriptions: (() => void)[] = [];
  readonly #pending = new Set<(error: Error) => void>();
  #isClosed = false;

  private constructor(devtools: DevTools, target: Target) {
    this.#devtools = devtools;
    this.#target = target;
    this.on("Inspector.targetCrashed", () => {
      for (const reject of this.#pending) reject(new Error("The page crashed"));
    });
    this.on("Page.javascriptDialogOpening", ({ type }) => {
      this.send("Page.handleJavaScriptDialog", { accept: type === "beforeunload" }).catch(
        ignored("the page is closed"),
      );
    });
  }

  /** Opens an empty page, by default in the browser's default context. */
  static async open(devtools: DevTools, browserContextId?: string): Promise<PageSession> {
    // Each page needs its own window, because only the active page of a window is painted.
    const where = { newWindow: true, ...(browserContextId && { browserContextId }) } as const;
    const { targetId } = await devtools.send("Target.createTarget", { url: "about:blank", ...where });
    const { sessionId } = await devtools.send("Target.attachToTarget", { targetId, flatten: true });
    const session = new PageSession(devtools, { targetId, sessionId });
    await session.send("Page.enable", {});
    return session;
  }

  /** The id of the page's main frame. */
  get frameId(): string {
    return this.#target.targetId;
  }

  readonly on: DevTools["on"] = (name, listener) => {
    const unsubscribe = this.#devtools.on(name, (event, from) => {
      if (from === this.#target.sessionId) listener(event, from);
    });
    this.#subscriptions.push(unsubscribe);
    return unsubscribe;
  };

  readonly send: DevTools["send"] = (method, parameters) =>
    new Promise((resolve, reject) => {
      const timeout = setTimeout(() => reject(new Error("The page does not respond")), COMMAND_TIMEOUT_MS);
      this.#pending.add(reject);
      this.#devtools
        .send(method, parameters, this.#target.sessionId)
        .then(resolve, (error) =>
          reject(error instanceof BrowserGone ? new Error("The offscreen browser has ended. Try again.") : error),
        )
        .finally(() => {
          clearTimeout(timeout);
          this.#pending.delete(reject);
        });
    });

  /** Closes the page, whatever it is doing. Resolves to whether it was open, and never rejects. */
  async close(): Promise<boolean> {
    if (this.#isClosed) return false;
    this.#isClosed = true;
    for (const unsubscribe of this.#subscriptions) unsubscribe();
    for (const reject of this.#pending) reject(new Error("The page was closed"));
    await this.#devtools
      .send("Target.closeTarget", { targetId: this.#target.targetId })
      .catch(ignored("it is already closed"));
    return true;
  }
}
