import { ignored } from "@shared/errors/ignored";
import { chordOf, isChordPressed } from "../chord";
import type { DevTools } from "../devtools";
import type { ToPage } from "../in-page";
import { suppressBrowserUi } from "../suppress-browser-ui";
import { connectEmbedded, type FromEmbedded } from "./in-embedded-page";

const BINDING = "orvaneEmbedded";

export interface EmbeddedOptions {
  /** The source of the application's bridge script. It accesses the shell through the variable `shell`. */
  readonly bridgeScript: string;
  readonly startArguments: readonly string[];
  readonly accelerators?: readonly string[];
  readonly onInvoke: (page: EmbeddedPage, channel: string, parameters: readonly unknown[]) => unknown;
  readonly onShortcut?: (accelerator: string) => void;
  /** A new document has started loading; the previous document's listeners are gone. */
  readonly onLoading?: () => void;
  readonly onCrash?: () => void;
}

let lastPageId = 0;

/**
 * The message channels to a page of another application, in an iframe or a window. Only the top document of its
 * DevTools target can call them, and only while it is at the application's origin.
 */
export class EmbeddedPage {
  readonly id = ++lastPageId;
  /** The path and query of the page's latest URL. */
  route: string;
  readonly #devtools: DevTools;
  readonly #origin: string;
  readonly #options: EmbeddedOptions;
  #session: string | undefined;
  #document: number | undefined;
  #subscriptions: (() => void)[] = [];

  constructor(devtools: DevTools, origin: string, route: string, options: EmbeddedOptions) {
    this.#devtools = devtools;
    this.#origin = origin;
    this.route = route;
    this.#options = options;
  }

  /** Emits an event; it is dropped if no document is loaded. */
  send(channel: string, payload?: unknown): void {
    this.#deliver(this.#document, { kind: "event", channel, payload });
  }

  /** Evaluates an expression in the page. Does nothing if the page is gone. */
  run(expression: string, contextId = this.#document): void {
    if (contextId === undefined) return;
    this.#devtools
      .send("Runtime.evaluate", { expression, contextId }, this.#session)
      .catch(ignored("the document is gone, and nobody waits for the message"));
  }

  /** Installs the bridge in all later documents of a DevTools target. Detaches from the previous target. */
  async attach(session: string, frameId: string): Promise<void> {
    this.detach();
    this.#session = session;
    this.#listen(session, frameId);
    const { bridgeScript, startArguments, accelerators = [] } = this.#options;
    const isMac = process.platform === "darwin";
    const chords = accelerators.map((accelerator) => ({ accelerator, ...chordOf(accelerator) }));
    const connection = JSON.stringify({ origin: this.#origin, binding: BINDING, startArguments, chords });
    const source = `(${suppressBrowserUi})({ isMac: ${isMac} });(${connectEmbedded})(${connection}, ${isChordPressed}, (shell) => {${bridgeScript}\n})`;
    await Promise.all([
      this.#devtools.send("Page.enable", {}, session),
      this.#devtools.send("Runtime.enable", {}, session),
      this.#devtools.send("Runtime.addBinding", { name: BINDING }, session),
      this.#devtools.send("Page.addScriptToEvaluateOnNewDocument", { source }, session),
      this.#devtools.send("Runtime.runIfWaitingForDebugger", {}, session),
    ]);
  }

  detach(): void {
    for (const unsubscribe of this.#subscriptions.splice(0)) unsubscribe();
    this.#session = undefined;
    this.#document = undefined;
  }

  #listen(session: string, frameId: string): void {
    const devtools = this.#devtools;
    const updateRoute = (address: string) => {
      if (address.startsWith(`${this.#origin}/`)) this.route = address.slice(this.#origin.length);
    };
    this.#subscriptions = [
      devtools.on("Runtime.executionContextCreated", ({ context }, from) => {
        if (from !== session || context.auxData?.frameId !== frameId || !context.auxData.isDefault) return;
        this.#document = context.origin === this.#origin ? context.id : undefined;
        this.#options.onLoading?.();
      }),
      devtools.on("Runtime.bindingCalled", ({ name, payload, executionContextId }, from) => {
        const isBridge = from === session && name === BINDING && executionContextId === this.#document;
        if (isBridge) this.#receive(payload, executionContextId).catch(ignored("not a message of the bridge"));
      }),
      devtools.on("Page.navigatedWithinDocument", (event, from) => {
        if (from === session && event.frameId === frameId) updateRoute(event.url);
      }),
      devtools.on("Inspector.targetCrashed", (_event, from) => {
        if (from === session) this.#options.onCrash?.();
      }),
    ];
  }

  async #receive(payload: string, document: number): Promise<void> {
    const message: FromEmbedded = JSON.parse(payload);
    if (message.kind === "shortcut") return this.#options.onShortcut?.(message.accelerator);
    const { id, channel, parameters } = message;
    const session = this.#session;
    // Drop a late response after the page moved to a new target, where the same context id may belong to another
    // document.
    const respond = (response: ToPage) => session === this.#session && this.#deliver(document, response);
    try {
      respond({ kind: "response", id, value: await this.#options.onInvoke(this, channel, parameters) });
    } catch (error) {
      respond({ kind: "error", id, message: error instanceof Error ? error.message : String(error) });
    }
  }

  #deliver(document: number | undefined, message: ToPage): void {
    if (document !== undefined) this.run(`${BINDING}Deliver(${JSON.stringify(message)})`, document);
  }
}
