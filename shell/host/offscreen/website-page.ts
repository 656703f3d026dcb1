import { setTimeout as sleep } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";
import type { DevTools } from "../devtools";
import type { ExceptionDetails, PausedRequest } from "../devtools-protocol";
import { PageSession } from "./page-session";

export interface WebsiteView {
  /** In CSS pixels. */
  readonly width: number;
  readonly height: number;
  /** Returns the `User-Agent` header to send. `ofBrowser` is the browser's own. */
  userAgent(ofBrowser: string): string;
}

export interface LoadTimes {
  readonly loadMs: number;
  /** How long to wait for images and scripts once the markup has been parsed. */
  readonly contentMs: number;
}

interface Setup {
  readonly view: WebsiteView;
  readonly browserContextId: string;
  readonly onClose: () => void;
}

const WORLD = "orvane";

/** How long a site's script may block the page before it is terminated. */
const BLOCKED_MS = 8000;

/**
 * The length of one part of a result. Results are read in parts, because the browser exits when a DevTools message
 * exceeds 100 MB.
 */
const PART_LENGTH = 8_000_000;
const MAX_RESULT_LENGTH = 16 * PART_LENGTH;

const WHEN_PARSED = `document.readyState !== "loading" ||
  new Promise((resolve) => document.addEventListener("DOMContentLoaded", () => resolve(true)))`;

/** Blocks navigations that would open another program, such as `mailto:` links. */
const STAY_ON_THE_WEB = `navigation.addEventListener("navigate", (event) => {
  if (!/^https?:/.test(event.destination.url)) event.preventDefault();
})`;

/** Matches the error of a command whose document was replaced by a navigation. */
const NAVIGATED = /navigated|context was destroyed|cannot find context|promise was collected/i;

/** The message names the network error, such as "ERR_NAME_NOT_RESOLVED". */
export class LoadError extends Error {}

/**
 * A website in a page of the offscreen browser. Our scripts run in an isolated world, where the site cannot replace
 * what they rely on. Every call fails, instead of hanging, when the page crashes or is closed.
 */
export class WebsitePage {
  readonly #session: PageSession;
  readonly #onClose: () => void;

  private constructor(session: PageSession, onClose: () => void) {
    this.#session = session;
    this.#onClose = onClose;
  }

  /** Call `OffscreenBrowser.openWebsite` instead, which starts the browser if necessary. */
  static async open(devtools: DevTools, { view, browserContextId, onClose }: Setup): Promise<WebsitePage> {
    const version = await devtools.send("Browser.getVersion", {});
    const userAgent = version.userAgent.replace("HeadlessChrome/", "Chrome/");
    const session = await PageSession.open(devtools, browserContextId);
    session.on("Fetch.requestPaused", (response) => followRedirect(session, response));
    const { width, height } = view;
    const patterns = [{ urlPattern: "*", resourceType: "Document", requestStage: "Response" }] as const;
    await Promise.all([
      session.send("Fetch.enable", { patterns }),
      session.send("Page.addScriptToEvaluateOnNewDocument", { source: STAY_ON_THE_WEB, worldName: WORLD }),
      session.send("Emulation.setDeviceMetricsOverride", { width, height, deviceScaleFactor: 1, mobile: false }),
      session.send("Emulation.setUserAgentOverride", { userAgent: view.userAgent(userAgent) }),
    ]);
    return new WebsitePage(session, onClose);
  }

  /** Resolves when the page has loaded or the time is up. Rejects with a `LoadError` if no document has arrived. */
  async load(url: string, { loadMs, contentMs }: LoadTimes): Promise<void> {
    const timeouts = new AbortController();
    const wait = (ms: number) => sleep(ms, undefined, { signal: timeouts.signal });
    let hasBegun = false; // Ignores the events of the initial empty page.
    const subscriptions: (() => void)[] = [];
    const loaded = new Promise<void>((resolve) => {
      subscriptions.push(
        this.#session.on("Page.frameNavigated", ({ frame }) => {
          hasBegun ||= frame.id === this.#session.frameId && frame.url !== "about:blank";
        }),
        this.#session.on("Page.domContentEventFired", () => {
          if (hasBegun) wait(contentMs).then(resolve, ignored("the page was closed before"));
        }),
        this.#session.on("Page.loadEventFired", () => {
          if (hasBegun) resolve();
        }),
      );
    });
    const failed = this.#session.send("Page.navigate", { url }).then(({ errorText }) => {
      if (!errorText) return loaded;
      const name = /ERR_[A-Z_]+/i.exec(errorText)?.[0] ?? errorText;
      // Aborted means that the site has navigated to another address.
      if (name !== "ERR_ABORTED") throw new LoadError(name);
    });
    const timedOut = wait(loadMs).then(() => {
      if (!hasBegun) throw new LoadError("ERR_TIMED_OUT");
    });
    await Promise.race([failed, timedOut]).finally(() => {
      timeouts.abort();
      for (const unsubscribe of subscriptions) unsubscribe();
    });
  }

  /**
   * Evaluates a script and then an expression, whose result it awaits and returns as plain data. If the site navigates
   * meanwhile, both are evaluated again in its new document.
   */
  async run(script: string, expression: string): Promise<unknown> {
    for (let isFirst = true; ; isFirst = false) {
      try {
        const evaluate = await this.#openWorld();
        if (!isFirst) await evaluate(WHEN_PARSED);
        await evaluate(`${script}\n;0`);
        const length = await evaluate(
          `(async () => (globalThis.result = JSON.stringify(await (${expression}))).length)()`,
        );
        return JSON.parse(await readParts(Number(length), evaluate));
      } catch (error) {
        if (!(error instanceof Error && NAVIGATED.test(error.message))) throw error;
      }
    }
  }

  /** Closes the page, whatever it is doing. Never rejects. */
  async close(): Promise<void> {
    if (await this.#session.close()) this.#onClose();
  }

  async #openWorld(): Promise<Evaluate> {
    const { frameId } = this.#session;
    const terminateScript = () =>
      this.#session.send("Runtime.terminateExecution", {}).catch(ignored("the page is broken"));
    const timeout = setTimeout(terminateScript, BLOCKED_MS);
    const { executionContextId: contextId } = await this.#session
      .send("Page.createIsolatedWorld", { frameId, worldName: WORLD })
      .finally(() => clearTimeout(timeout));
    return async (expression) => {
      const how = { contextId, awaitPromise: true, returnByValue: true };
      const { result, exceptionDetails } = await this.#session.send("Runtime.evaluate", { expression, ...how });
      if (exceptionDetails) throw new Error(messageOf(exceptionDetails));
      return result.value;
    };
  }
}

/** Continues a redirect only if its target is an http(s) URL. */
function followRedirect(session: PageSession, { requestId, request, responseHeaders = [] }: PausedRequest): void {
  const target = responseHeaders.find(({ name }) => name.toLowerCase() === "location")?.value ?? "";
  const isWeb = !URL.canParse(target, request.url) || /^https?:/.test(new URL(target, request.url).protocol);
  const reply = isWeb
    ? session.send("Fetch.continueRequest", { requestId })
    : session.send("Fetch.failRequest", { requestId, errorReason: "BlockedByClient" });
  reply.catch(ignored("the page has navigated away"));
}

type Evaluate = (expression: string) => Promise<unknown>;

async function readParts(length: number, evaluate: Evaluate): Promise<string> {
  if (length > MAX_RESULT_LENGTH) throw new Error("That page holds too much to read");
  let text = "";
  while (text.length < length) {
    text += await evaluate(`result.slice(${text.length}, ${text.length + PART_LENGTH})`);
  }
  return text;
}

/** Returns the first line of a script error, without the name of the error class. */
function messageOf({ exception, text }: ExceptionDetails): string {
  const [line = text] = (exception?.description ?? text).split("\n");
  return line.replace(/^\w*Error: /, "");
}
