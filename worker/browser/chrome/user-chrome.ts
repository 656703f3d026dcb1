import { randomBytes, randomUUID } from "node:crypto";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { mkdir, writeFile } from "node:fs/promises";
import { createServer, type Server } from "node:net";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { offerProof } from "@shared/start/process-proof";
import { type UserTab, userTab } from "@shared/this-pc/chrome-extension";
import type { ToWorker } from "@shared/this-pc/worker-messages";
import type { Browser, BrowserContext } from "playwright-core";
import { type ToolContext, ToolError } from "../../tools/tool";
import { removeFirst } from "../opening-tabs";
import { acceptExtension, type ExtensionConnection } from "./extension-connection";
import { UserTabs } from "./user-tabs";

/** How long a call waits for the user's permission. The platform ends a call after 30 seconds. */
const ANSWER_TIMEOUT_MS = 25_000;

interface Question {
  readonly id: string;
  readonly extension: ExtensionConnection;
  readonly isAllowed: Promise<boolean>;
  readonly settle: (isAllowed: boolean) => void;
}

/** The user's own browsers that have the extension. */
export class UserChrome {
  readonly #context: Pick<ToolContext, "settings" | "send">;
  readonly #connections = new Set<ExtensionConnection>();
  readonly #browsers = new Map<string, Browser>();
  /**
   * The browser that the user has allowed each thread to use, until they take the shared tabs back. Another browser has
   * other sign-ins.
   */
  readonly #allowed = new Map<string, ExtensionConnection>();
  /** Open permission requests, by thread. */
  readonly #questions = new Map<string, Question>();
  readonly #answerTimeoutMs: number;
  #server: Server | undefined;
  #socketFolder: string | undefined;

  constructor(context: Pick<ToolContext, "settings" | "send">, { answerTimeoutMs = ANSWER_TIMEOUT_MS } = {}) {
    this.#context = context;
    this.#answerTimeoutMs = answerTimeoutMs;
  }

  /** Waits for connections of extensions. Writes the file by which their native host finds this process. */
  async listen(): Promise<void> {
    const folder = this.#context.settings.start?.profileRoot;
    if (!folder || this.#server) return;
    const token = randomBytes(32).toString("hex");
    this.#server = createServer((socket) =>
      acceptExtension(socket, token, (connection) => this.#addConnection(connection)),
    );
    const pipe = this.#pipeAddress();
    this.#server.listen(pipe);
    await once(this.#server, "listening");
    const { proof } = await offerProof();
    const file = join(folder, "chrome-bridge.json");
    await mkdir(dirname(file), { recursive: true });
    await writeFile(file, JSON.stringify({ pipe, token, proof }), { mode: 0o600 });
  }

  /**
   * Attaches to the user's active tab, if they allow it. The thread can then use this tab and tabs that it opens from
   * there.
   */
  async takeTab(
    thread: string,
    signal: AbortSignal,
  ): Promise<{ readonly context: BrowserContext; readonly openingTabs: ReadonlySet<string> }> {
    const [extension] = [...this.#connections].sort((one, other) => other.usedAt - one.usedAt);
    if (!extension) {
      throw new ToolError(
        "UNSUPPORTED",
        "The user's browser is closed or lacks the Orvane extension. They can install it from the folder menu above the message box, under Your Chrome.",
      );
    }
    const tab = await this.#attachToTab(extension).catch((error: Error) => {
      throw new ToolError("FAILED", `The user's tab can't be used: ${error.message}. Ask them to open another one.`);
    });
    // Attach before asking, so that the tab named in the question is the one that the thread gets.
    const tabs = new UserTabs(extension, tab, () => this.#allowed.delete(thread));
    await this.#askUser(thread, extension, tab, signal).catch((error) => {
      tabs.close();
      throw error;
    });
    if (tabs.isClosed) throw new ToolError("FAILED", "The user's tab was closed.");
    const { chromium } = await import("playwright-core");
    const browser = await chromium.connectOverCDP(tabs, { noDefaults: true });
    this.#browsers.set(thread, browser);
    const [context] = browser.contexts();
    if (!context) throw new ToolError("FAILED", "The user's tab was closed.");
    context.on("page", () => removeFirst(tabs.opening));
    return { context, openingTabs: tabs.opening };
  }

  /**
   * Whether an address belongs to this app. Bots must not use such a page, because the user decides there what bots may
   * do.
   */
  isAppPage(address: string): boolean {
    const { webUrl = "" } = this.#context.settings.start ?? {};
    // A local platform serves its web site at 127.0.0.1, and the app at localhost.
    const hostOf = (url: string) => new URL(url).host.replace(/^localhost(?=:|$)/, "127.0.0.1");
    return URL.canParse(address) && URL.canParse(webUrl) && hostOf(address) === hostOf(webUrl);
  }

  /** Detaches from the thread's tabs and leaves them open. */
  async release(thread: string): Promise<void> {
    const browser = this.#browsers.get(thread);
    this.#browsers.delete(thread);
    await browser?.close();
  }

  receive(message: ToWorker): void {
    if (message.type !== "userTabDecision") return;
    const question = [...this.#questions.values()].find(({ id }) => id === message.requestId);
    question?.settle(message.isAllowed);
  }

  async forget(thread: string): Promise<void> {
    this.#allowed.delete(thread);
    await this.release(thread);
  }

  close(): void {
    for (const thread of [...this.#browsers.keys()]) void this.release(thread);
    this.#server?.close();
    if (this.#socketFolder) rmSync(this.#socketFolder, { recursive: true, force: true });
  }

  /** Attaches to the user's active tab, or to a new one if that shows this app. */
  async #attachToTab(extension: ExtensionConnection): Promise<UserTab> {
    const active = userTab.parse(await extension.request({ type: "take" }));
    if (!this.isAppPage(active.targetInfo.url)) return active;
    await extension.request({ type: "release", tabId: active.tabId });
    return userTab.parse(await extension.request({ type: "open", url: "about:blank" }));
  }

  /**
   * Asks for permission on a thread's first use of a browser, and after the user has taken the tabs back. The request
   * stays open after the call ends, so the answer applies to the next call.
   */
  async #askUser(
    thread: string,
    extension: ExtensionConnection,
    { targetInfo }: UserTab,
    signal: AbortSignal,
  ): Promise<void> {
    if (this.#allowed.get(thread) === extension) return;
    const place = new URL(targetInfo.url).host || "a new tab";
    const open = this.#questions.get(thread);
    if (open?.extension !== extension) open?.settle(false); // The user has changed to another browser since.
    const { isAllowed } = this.#questions.get(thread) ?? this.#openQuestion(thread, extension, place);
    const aborted = new Promise<never>((_, reject) =>
      signal.addEventListener("abort", () => reject(signal.reason), { once: true }),
    );
    const timeout = wait(this.#answerTimeoutMs, undefined, { ref: false });
    const answer = await Promise.race([isAllowed, aborted, timeout]);
    if (answer) return;
    if (answer === undefined) {
      throw new ToolError(
        "NO_ANSWER",
        "The question whether a bot may work in this browser has not been answered yet. Ask the user to answer it, and call browser_use_chrome again after their next message.",
      );
    }
    throw new ToolError("DENIED", "The user does not let you use their own browser. Go on in yours with browser_open.");
  }

  #openQuestion(thread: string, extension: ExtensionConnection, place: string): Question {
    const id = randomUUID();
    let settle: Question["settle"] = () => {};
    const isAllowed = new Promise<boolean>((resolve) => {
      settle = (decision) => {
        this.#questions.delete(thread);
        if (decision) this.#allowed.set(thread, extension);
        resolve(decision);
      };
    });
    const question = { id, extension, isAllowed, settle };
    this.#questions.set(thread, question);
    this.#context.send({ type: "user-tab-request", requestId: id, place });
    return question;
  }

  #addConnection(connection: ExtensionConnection): void {
    this.#connections.add(connection);
    connection.onClose(() => {
      this.#connections.delete(connection);
      this.#reportConnection();
    });
    this.#reportConnection();
  }

  #reportConnection(): void {
    const [connection] = this.#connections;
    this.#context.send({ type: "chrome", connected: connection !== undefined, version: connection?.version });
  }

  /** Uses the temporary folder, because the path of the data folder can be too long for a socket. */
  #pipeAddress(): string {
    if (process.platform === "win32") return `\\\\.\\pipe\\orvane-${randomBytes(12).toString("hex")}`;
    this.#socketFolder = mkdtempSync(join(tmpdir(), "orvane-"));
    return join(this.#socketFolder, "chrome.sock");
  }
}
