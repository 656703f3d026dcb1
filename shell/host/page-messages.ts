import { ignored } from "@shared/errors/ignored";
import type { BridgePlan } from "./bridge-plan";
import type { DevTools } from "./devtools";
import { type FromPage, publishBridge, relayMessages, type ToPage } from "./in-page";

type Handler = (...parameters: unknown[]) => unknown;

/**
 * A page message that belongs to no channel: a request to open a link outside the app, or a change of the window's
 * position.
 */
export type PageSignal = Extract<FromPage, { kind: "link" | "place" }>;

interface Page {
  readonly frameId: string;
  readonly origin: string;
  /** The name of the global that holds the bridge object. */
  readonly bridge: string;
  readonly plan: BridgePlan;
}

const WORLD = "orvane";
export const BINDING = "orvaneTell";

/**
 * The message channels between shell and page. Only the top-level page at the app's origin can call them. An error in a
 * handler rejects the page's call.
 */
export class PageMessages {
  readonly #devtools: DevTools;
  readonly #session: string;
  readonly #handlers = new Map<string, Handler>();
  /** The execution context id of the bridge's isolated world in the current document. */
  #document: number | undefined;
  readonly #documentListeners: (() => void)[] = [];

  constructor(devtools: DevTools, session: string) {
    this.#devtools = devtools;
    this.#session = session;
  }

  /** Registers a channel's handler, which must validate the arguments from the page. */
  handle(channel: string, handler: Handler): void {
    if (this.#handlers.has(channel)) throw new Error(`Two handlers for ${channel}`);
    this.#handlers.set(channel, handler);
  }

  /** Whether a page is loaded that can receive events. */
  get hasPage(): boolean {
    return this.#document !== undefined;
  }

  /** Emits an event to the page's subscribers; it is dropped if no page is loaded. */
  send(channel: string, payload?: unknown): void {
    this.#deliver(this.#document, { kind: "event", channel, payload });
  }

  /** Returns a `send` function for the currently loaded document only; events are dropped once it is replaced. */
  senderToPage(): (channel: string, payload?: unknown) => void {
    const document = this.#document;
    return (channel, payload) => this.#deliver(document, { kind: "event", channel, payload });
  }

  /** Evaluates an expression with a user gesture, in the isolated world that page scripts cannot reach. */
  async run(expression: string): Promise<unknown> {
    if (this.#document === undefined) throw new Error("The window shows no page");
    const how = { contextId: this.#document, awaitPromise: true, returnByValue: true, userGesture: true };
    const { result } = await this.#devtools.send("Runtime.evaluate", { expression, ...how }, this.#session);
    return result.value;
  }

  /** Runs a script in the isolated world of the current document and of each later one, with a user gesture. */
  runInEachDocument(source: () => string): void {
    const run = () => void this.run(source()).catch(ignored("the document is unloaded"));
    this.#documentListeners.push(run);
    if (this.#document !== undefined) run();
  }

  /** Evaluates an expression in the isolated world, and returns the DevTools id of the resulting object. */
  async objectIdOf(expression: string): Promise<string> {
    if (this.#document === undefined) throw new Error("The window shows no page");
    const { result } = await this.#devtools.send(
      "Runtime.evaluate",
      { expression, contextId: this.#document },
      this.#session,
    );
    if (!result.objectId) throw new Error("The expression gave no object");
    return result.objectId;
  }

  /** Installs the bridge in every new document, ahead of its own scripts. Call this before loading the page. */
  async install({ frameId, origin, bridge, plan }: Page, onSignal: (signal: PageSignal) => void): Promise<void> {
    this.#devtools.on("Runtime.executionContextCreated", ({ context }, session) => {
      const isBridge = session === this.#session && context.name === WORLD && context.auxData?.frameId === frameId;
      if (!isBridge) return;
      this.#document = context.origin === origin ? context.id : undefined;
      if (this.#document !== undefined) for (const listener of this.#documentListeners) listener();
    });
    this.#devtools.on("Runtime.bindingCalled", ({ name, payload, executionContextId }, session) => {
      const isBridge = session === this.#session && name === BINDING && executionContextId === this.#document;
      const message = isBridge && parseMessage(payload);
      if (message) this.#receive(message, executionContextId, onSignal);
    });
    const carrier = `(${relayMessages})(${JSON.stringify({ origin, binding: BINDING })})`;
    const publisher = `(${publishBridge})(${JSON.stringify({ origin, name: bridge, plan })})`;
    await Promise.all([
      this.#devtools.send("Runtime.enable", {}, this.#session),
      this.#devtools.send("Runtime.addBinding", { name: BINDING, executionContextName: WORLD }, this.#session),
      this.#addStartupScript({ source: carrier, worldName: WORLD }),
      this.#addStartupScript({ source: publisher }),
    ]);
  }

  #addStartupScript(script: { source: string; worldName?: string }): Promise<unknown> {
    return this.#devtools.send("Page.addScriptToEvaluateOnNewDocument", script, this.#session);
  }

  #receive(message: FromPage, document: number, onSignal: (signal: PageSignal) => void): void {
    switch (message.kind) {
      case "invoke":
        this.#respond(document, message.id, () => this.#callHandler(message.channel, message.parameters));
        break;
      case "path":
        this.#respond(document, message.id, () => this.#pathOf(document, message.id));
        break;
      case "send":
        this.#callHandler(message.channel, message.parameters).catch((error) =>
          console.warn(`[orvane] ${message.channel} failed: ${messageOf(error)}`),
        );
        break;
      case "link":
      case "place":
        onSignal(message);
    }
  }

  async #callHandler(channel: string, parameters: readonly unknown[]): Promise<unknown> {
    const handler = this.#handlers.get(channel);
    if (!handler) throw new Error(`Nothing answers ${channel} in this window`);
    return handler(...parameters);
  }

  #respond(document: number, id: number, work: () => Promise<unknown>): void {
    work().then(
      (value) => this.#deliver(document, { kind: "response", id, value }),
      (error) => this.#deliver(document, { kind: "error", id, message: messageOf(error) }),
    );
  }

  /**
   * Returns the path of a `File` that the page passed. The browser reveals it to DevTools only, not to page scripts.
   */
  async #pathOf(document: number, id: number): Promise<string> {
    const expression = `orvaneFile(${id})`;
    const { result } = await this.#devtools.send(
      "Runtime.evaluate",
      { expression, contextId: document },
      this.#session,
    );
    if (!result.objectId) return "";
    const found = await this.#devtools.send("DOM.getFileInfo", { objectId: result.objectId }, this.#session);
    return found.path;
  }

  #deliver(document: number | undefined, message: ToPage): void {
    if (document === undefined) return;
    // Parse the message in the page: as an object literal, a member named "__proto__" would set the prototype.
    const expression = `orvaneDeliver(JSON.parse(${JSON.stringify(JSON.stringify(message))}))`;
    this.#devtools.send("Runtime.evaluate", { expression, contextId: document }, this.#session).catch(() => {
      // Ignore the error: the document has been unloaded, so nobody is waiting for the message.
    });
  }
}

function parseMessage(text: string): FromPage | undefined {
  try {
    // A reviver makes parsing several times slower, so it is passed only when needed.
    return JSON.parse(text, text.includes('"orvane:bytes"') ? textAsBytes : undefined);
  } catch (error) {
    console.warn(`[orvane] the page sent an unreadable message: ${messageOf(error)}`);
    return undefined;
  }
}

function textAsBytes(_key: string, value: unknown): unknown {
  const text = typeof value === "object" && value !== null && "orvane:bytes" in value && value["orvane:bytes"];
  return typeof text === "string" ? new Uint8Array(Buffer.from(text, "base64")) : value;
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
