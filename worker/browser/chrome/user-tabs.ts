import { ignored } from "@shared/errors/ignored";
import { type UserTab, userTab } from "@shared/this-pc/chrome-extension";
import type { ConnectOverCDPTransport } from "playwright-core";
import type { ExtensionConnection } from "./extension-connection";

interface Command {
  readonly id: number;
  readonly sessionId?: string;
  readonly method: string;
  readonly params?: Readonly<Record<string, unknown>>;
}

/**
 * Presents the tabs that the user has shared as a complete browser, to which Playwright connects. Playwright has no
 * access to other tabs or to the browser's cookies. Closing a shared tab only detaches from it.
 */
export class UserTabs implements ConnectOverCDPTransport {
  onmessage?: (message: object) => void;
  onclose?: (reason?: string) => void;
  /** Tabs opened by pages that are not ready for use yet. */
  readonly opening = new Set<string>();
  readonly #extension: ExtensionConnection;
  readonly #tabs = new Map<number, UserTab>();
  /** The sessions of iframes and workers, with the id of their tab. */
  readonly #innerSessions = new Map<string, number>();
  /** The commands that are waiting for a response, by session. */
  readonly #running = new Map<string, Set<Promise<unknown>>>();
  readonly #stopListening: () => void;
  isClosed = false;

  /** `onTakenBack` is called when the last shared tab is released: closed, taken back by the user, or showing a PDF. */
  constructor(extension: ExtensionConnection, first: UserTab, onTakenBack: () => void) {
    this.#extension = extension;
    this.#tabs.set(first.tabId, first);
    extension.onClose(() => this.#end());
    this.#stopListening = extension.on((event) => {
      if (event.type === "opened" && this.#tabs.has(event.openerTabId)) {
        this.opening.add(event.tab.targetInfo.targetId);
        this.#announce(event.tab);
      }
      if (event.type === "released" && this.#tabs.has(event.tabId)) {
        this.#forget(event.tabId);
        if (this.#tabs.size === 0) onTakenBack();
      }
      if (event.type !== "event" || !this.#tabs.has(event.tabId)) return;
      const { tabId, sessionId = sessionOf(tabId), method, params = {} } = event;
      // Playwright needs the browser's event, which extensions do not receive, so create it from the tab's event.
      if (method === "Page.downloadWillBegin") this.#emit({ method: "Browser.downloadWillBegin", params });
      if (method === "Target.attachedToTarget") this.#innerSessions.set(String(params.sessionId), tabId);
      this.#emit({ sessionId, method, params });
    });
  }

  send(message: object): void {
    const { id, sessionId, method, params } = message as Command;
    const respond = (response: object) => this.#emit({ id, ...(sessionId && { sessionId }), ...response });
    const run = sessionId ? this.#runInOrder(sessionId, method, params) : this.#runInBrowser(method, params);
    run.then(
      (result) => respond({ result: result ?? {} }),
      (error: Error) => respond({ error: { message: error.message } }),
    );
  }

  /** Detaches from all tabs. */
  close(): void {
    for (const tabId of this.#tabs.keys())
      this.#extension
        .request({ type: "release", tabId })
        .catch(ignored("the extension has disconnected, which releases its tabs"));
    this.#end();
  }

  /**
   * Runs a command. `Runtime.enable` first waits for the responses to earlier commands, because the extension API can
   * deliver its events before them. Playwright must know all frames before it receives events about their script
   * contexts.
   */
  async #runInOrder(sessionId: string, method: string, params: Command["params"]): Promise<unknown> {
    const before = this.#running.get(sessionId) ?? new Set();
    this.#running.set(sessionId, before);
    if (method === "Runtime.enable") await Promise.allSettled(before);
    const run = this.#runInTab(sessionId, method, params);
    before.add(run);
    return run.finally(() => before.delete(run));
  }

  async #runInTab(sessionId: string, method: string, params: Command["params"]): Promise<unknown> {
    const tabId =
      this.#innerSessions.get(sessionId) ?? [...this.#tabs.keys()].find((id) => sessionOf(id) === sessionId);
    if (tabId === undefined) throw new Error("The tab is no longer connected");
    const isInner = this.#innerSessions.has(sessionId);
    return this.#extension.request({ type: "command", tabId, method, params, ...(isInner && { sessionId }) });
  }

  async #runInBrowser(method: string, params: Command["params"] = {}): Promise<unknown> {
    switch (method) {
      case "Browser.getVersion": {
        const { userAgent } = this.#extension;
        const product = /Edg\/[\d.]+/.exec(userAgent)?.[0] ?? /Chrome\/[\d.]+/.exec(userAgent)?.[0] ?? "Chrome/125";
        return { protocolVersion: "1.3", product, revision: "", userAgent, jsVersion: "" };
      }
      case "Target.setAutoAttach":
        for (const tab of this.#tabs.values()) this.#announce(tab);
        return {};
      case "Target.getTargetInfo":
        return { targetInfo: { targetId: "browser", type: "browser", title: "", url: "", attached: true } };
      case "Target.createTarget": {
        const tab = userTab.parse(await this.#extension.request({ type: "open", url: String(params.url) }));
        this.#announce(tab);
        return { targetId: tab.targetInfo.targetId };
      }
      case "Target.closeTarget": {
        const tab = [...this.#tabs.values()].find(({ targetInfo }) => targetInfo.targetId === params.targetId);
        if (tab) await this.#extension.request({ type: "release", tabId: tab.tabId });
        if (tab) this.#forget(tab.tabId);
        return { success: true };
      }
      default:
        throw new Error(`${method} is not available in the user's own browser`);
    }
  }

  #announce(tab: UserTab): void {
    this.#tabs.set(tab.tabId, tab);
    const targetInfo = { browserContextId: "default", ...tab.targetInfo, type: "page", attached: true };
    const params = { sessionId: sessionOf(tab.tabId), targetInfo, waitingForDebugger: false };
    this.#emit({ method: "Target.attachedToTarget", params });
  }

  #forget(tabId: number): void {
    const tab = this.#tabs.get(tabId);
    if (!tab) return;
    this.#tabs.delete(tabId);
    this.opening.delete(tab.targetInfo.targetId);
    const params = { sessionId: sessionOf(tabId), targetId: tab.targetInfo.targetId };
    this.#emit({ method: "Target.detachedFromTarget", params });
    if (this.#tabs.size === 0) this.#end();
  }

  #end(): void {
    if (this.isClosed) return;
    this.isClosed = true;
    this.#stopListening();
    this.onclose?.();
  }

  #emit(message: object): void {
    if (!this.isClosed) this.onmessage?.(message);
  }
}

function sessionOf(tabId: number): string {
  return `tab-${tabId}`;
}
