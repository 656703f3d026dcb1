import { randomUUID } from "node:crypto";
import { rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { pathToFileURL } from "node:url";
import { ignored } from "@shared/errors/ignored";
import type { DevTools } from "../devtools";
import type { PdfOptions } from "../devtools-protocol";
import { PageSession } from "./page-session";

export type { PdfOptions } from "../devtools-protocol";

export interface PageSize {
  /** In CSS pixels. */
  readonly width: number;
  readonly height: number;
  /** Device pixels per CSS pixel. */
  readonly scale?: number;
}

export type PictureFormat = { readonly format: "png" } | { readonly format: "jpeg"; readonly quality: number };

interface Setup {
  readonly size: PageSize;
  /** The folder for temporary files. */
  readonly folder: string;
  readonly onClose: () => void;
}

interface HtmlText {
  readonly html: string;
  readonly file?: undefined;
}

/** A document that loads for longer is used as it is, for example without a font that never arrives. */
const LOAD_TIMEOUT_MS = 10_000;

/** The browser exits when a DevTools message exceeds 100 MB. */
const MAX_MESSAGE_LENGTH = 10_000_000;

const HTML_HEADERS = [{ name: "content-type", value: "text/html; charset=utf-8" }];

const WHEN_LOADED = `new Promise((resolve) => {
  if (document.readyState === "complete") resolve();
  else addEventListener("load", resolve, { once: true });
})`;

/** A page of the offscreen browser. Every call fails, instead of hanging, when the page crashes or does not respond. */
export class OffscreenPage {
  readonly #session: PageSession;
  readonly #setup: Setup;
  readonly #files: string[] = [];
  #size: PageSize;
  /** Whether loading the current document was stopped. The browser then ignores `document.open()` in it. */
  #isStopped = false;

  private constructor(session: PageSession, setup: Setup) {
    this.#session = session;
    this.#setup = setup;
    this.#size = setup.size;
  }

  /** Call `OffscreenBrowser.openPage` instead, which starts the browser if necessary. */
  static async open(devtools: DevTools, setup: Setup): Promise<OffscreenPage> {
    const page = new OffscreenPage(await PageSession.open(devtools), setup);
    await page.resize(setup.size);
    return page;
  }

  async resize(size: PageSize): Promise<void> {
    const { width, height, scale = 1 } = size;
    this.#size = size;
    await this.#session.send("Emulation.setDeviceMetricsOverride", {
      width,
      height,
      deviceScaleFactor: scale,
      mobile: false,
    });
  }

  /** Makes the page's default background transparent instead of white. */
  async makeTransparent(): Promise<void> {
    await this.#session.send("Emulation.setDefaultBackgroundColorOverride", { color: { r: 0, g: 0, b: 0, a: 0 } });
  }

  /**
   * Loads a file or HTML text. With both, loads the text as if it were the file's content. Terminates scripts that
   * block the page for too long.
   */
  async load({ file, html }: { readonly file: string; readonly html?: string } | HtmlText): Promise<void> {
    this.#isStopped = false;
    if (file !== undefined && html !== undefined) await this.#serveDocument(html);
    await this.#stopLoadingAfterTimeout(this.#navigate(pathToFileURL(file ?? (await this.#writeFile(html))).href));
  }

  /** Replaces the document by an HTML text without scripts. This is several times faster than loading it. */
  async replaceContent(html: string): Promise<void> {
    if (this.#isStopped || html.length > MAX_MESSAGE_LENGTH) return this.load({ html });
    const write = `document.open(); document.write(${JSON.stringify(html)}); document.close();`;
    await this.#stopLoadingAfterTimeout(this.run(write + WHEN_LOADED));
  }

  async #stopLoadingAfterTimeout(loading: Promise<unknown>): Promise<void> {
    const timeout = new AbortController();
    const loaded = loading.then(() => true);
    const isLoaded = await Promise.race([loaded, sleep(LOAD_TIMEOUT_MS, false, { signal: timeout.signal })]).finally(
      () => timeout.abort(),
    );
    if (isLoaded) return;
    this.#isStopped = true;
    loaded.catch(ignored("the commands below fail too if the page is broken"));
    await this.#session.send("Runtime.terminateExecution", {});
    await this.#session.send("Page.stopLoading", {});
  }

  /** Evaluates an expression in the page, awaits its result, and returns it as plain data. */
  async run(expression: string): Promise<unknown> {
    const how = { awaitPromise: true, returnByValue: true };
    const { result, exceptionDetails } = await this.#session.send("Runtime.evaluate", { expression, ...how });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  /** Returns a screenshot of the page at its size multiplied by its scale. */
  async capture(format: PictureFormat): Promise<Buffer> {
    const { width, height } = this.#size;
    const clip = { x: 0, y: 0, width, height, scale: 1 };
    const { data } = await this.#session.send("Page.captureScreenshot", { ...format, clip });
    return Buffer.from(data, "base64");
  }

  async printToPdf(options: PdfOptions): Promise<Buffer> {
    const { data } = await this.#session.send("Page.printToPDF", options);
    return Buffer.from(data, "base64");
  }

  /** Emits every painted frame as a JPEG in base64, until the returned function is called. */
  async screencast(quality: number, onFrame: (jpeg: string) => void): Promise<() => Promise<void>> {
    const unsubscribe = this.#session.on("Page.screencastFrame", ({ sessionId, data }) => {
      this.#session.send("Page.screencastFrameAck", { sessionId }).catch(ignored("the page is closed"));
      onFrame(data);
    });
    await this.#session.send("Page.startScreencast", { format: "jpeg", quality });
    return async () => {
      unsubscribe();
      await this.#session.send("Page.stopScreencast", {});
    };
  }

  /** Closes the page, whatever it is doing. Never rejects. */
  async close(): Promise<void> {
    if (!(await this.#session.close())) return;
    await Promise.all(this.#files.map((file) => rm(file, { force: true }))).catch(
      ignored("they are removed with the folder"),
    );
    this.#setup.onClose();
  }

  /** Responds with this text to the page's next navigation, and blocks all later ones and iframes. */
  async #serveDocument(html: string): Promise<void> {
    let body: string | undefined = Buffer.from(html).toString("base64");
    this.#session.on("Fetch.requestPaused", ({ requestId }) => {
      const response =
        body === undefined
          ? this.#session.send("Fetch.failRequest", { requestId, errorReason: "Aborted" })
          : this.#session.send("Fetch.fulfillRequest", {
              requestId,
              responseCode: 200,
              responseHeaders: HTML_HEADERS,
              body,
            });
      body = undefined;
      response.catch(ignored("the page is closed"));
    });
    await this.#session.send("Fetch.enable", { patterns: [{ urlPattern: "*", resourceType: "Document" }] });
  }

  /** Writes the HTML to a temporary file, because it may exceed the size limit of a DevTools message. */
  async #writeFile(html: string): Promise<string> {
    const file = join(this.#setup.folder, `${randomUUID()}.html`);
    this.#files.push(file);
    await writeFile(file, html);
    return file;
  }

  async #navigate(url: string): Promise<void> {
    const { errorText } = await this.#session.send("Page.navigate", { url });
    if (errorText) throw new Error(`The page to draw could not be loaded: ${errorText}`);
    await this.run(WHEN_LOADED);
  }
}
