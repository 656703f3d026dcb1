import { mkdir, mkdtemp, rm } from "node:fs/promises";
import { join } from "node:path";
import { ignored } from "@shared/errors/ignored";
import { type BrowserProcess, launchBrowser } from "../browser-process";
import type { DevTools } from "../devtools";
import { type Handler, Network } from "../network";
import { OffscreenPage, type PageSize } from "./offscreen-page";
import { WebsitePage, type WebsiteView } from "./website-page";

/** How long the process keeps running after its last page was closed. */
const IDLE_MS = 30_000;

const SWITCHES = [
  "--headless=new",
  "--disable-extensions",
  "--hide-scrollbars",
  "--mute-audio",
  // Screenshots must not depend on the colour profile of this computer's screen.
  "--force-color-profile=srgb",
  // Glyphs must have the same shapes at every scale.
  "--font-render-hinting=none",
];

const REMOVE = { recursive: true, force: true, maxRetries: 5 };

interface Running {
  readonly process: BrowserProcess;
  readonly folder: string;
  /** The id of the browser context that all websites share; created with the first website. */
  websites?: Promise<string>;
}

interface OffscreenBrowserOptions {
  readonly program: string;
  /** The folder for temporary files. Nothing else may use it. */
  readonly folder: string;
  /** Origins that are served in-process to the offscreen pages, with their handlers. */
  readonly origins?: Readonly<Record<string, Handler>>;
}

/**
 * Renders pages that no window shows, because a browser with windows does not paint hidden pages. They live in a
 * headless process of the same browser, which starts on first use and ends when idle. It has an empty profile of its
 * own and no bridge. If the process dies, its pages fail and the next one starts a new process.
 */
export class OffscreenBrowser {
  readonly #program: string;
  readonly #folder: string;
  readonly #origins: Readonly<Record<string, Handler>>;
  #running: Promise<Running> | undefined;
  /** Resolves when the temporary files of earlier runs are removed. */
  #leftoversRemoved: Promise<void> | undefined;
  #openPages = 0;
  #idle: NodeJS.Timeout | undefined;
  #isClosed = false;

  constructor({ program, folder, origins = {} }: OffscreenBrowserOptions) {
    this.#program = program;
    this.#folder = folder;
    this.#origins = origins;
  }

  /** Opens an empty page, which the caller must close. */
  openPage(size: PageSize): Promise<OffscreenPage> {
    return this.#open(({ process, folder }, onClose) =>
      OffscreenPage.open(process.devtools, { size, folder, onClose }),
    );
  }

  /**
   * Opens an empty page for a website, which the caller must close. Websites share a profile in memory, which gives
   * them no permissions and saves no files.
   */
  openWebsite(view: WebsiteView): Promise<WebsitePage> {
    return this.#open(async (running, onClose) => {
      const { devtools } = running.process;
      running.websites ??= createWebsiteContext(devtools);
      return WebsitePage.open(devtools, { view, browserContextId: await running.websites, onClose });
    });
  }

  async #open<Page>(open: (running: Running, onClose: () => void) => Promise<Page>): Promise<Page> {
    if (this.#isClosed) throw new Error("The app is closing");
    this.#openPages++;
    clearTimeout(this.#idle);
    try {
      this.#running ??= this.#start();
      return await open(await this.#running, () => this.#pageClosed());
    } catch (error) {
      this.#pageClosed();
      throw error;
    }
  }

  /** Ends the process. Open pages fail, and no new ones can be opened. */
  async close(): Promise<void> {
    this.#isClosed = true;
    await this.#end();
    await rm(this.#folder, REMOVE).catch(ignored("the next run removes the folder"));
  }

  #start(): Promise<Running> {
    const running = this.#launch();
    const clearRunning = () => {
      if (this.#running === running) this.#running = undefined;
    };
    running.then(({ process }) => process.devtools.closed.then(clearRunning), clearRunning);
    return running;
  }

  async #launch(): Promise<Running> {
    this.#leftoversRemoved ??= rm(this.#folder, REMOVE);
    await this.#leftoversRemoved;
    await mkdir(this.#folder, { recursive: true, mode: 0o700 });
    const folder = await mkdtemp(join(this.#folder, "browser-"));
    const process = launchBrowser(this.#program, { profile: join(folder, "profile"), switches: SWITCHES });
    process.ended.then(() => rm(folder, REMOVE)).catch(ignored("the next run removes the folder"));
    await process.devtools.send("Browser.setDownloadBehavior", { behavior: "deny" });
    const network = new Network(process.devtools);
    await Promise.all(Object.entries(this.#origins).map(([origin, handler]) => network.serve(origin, handler)));
    return { process, folder };
  }

  #pageClosed(): void {
    this.#openPages--;
    if (this.#openPages > 0) return;
    clearTimeout(this.#idle);
    this.#idle = setTimeout(() => this.#end(), IDLE_MS).unref();
  }

  async #end(): Promise<void> {
    clearTimeout(this.#idle);
    const running = this.#running;
    this.#running = undefined;
    await running?.then(({ process }) => process.close()).catch(ignored("it never started, or has already exited"));
  }
}

async function createWebsiteContext(devtools: DevTools): Promise<string> {
  const { browserContextId } = await devtools.send("Target.createBrowserContext", {});
  await Promise.all([
    devtools.send("Browser.setDownloadBehavior", { behavior: "deny", browserContextId }),
    devtools.send("Browser.grantPermissions", { permissions: [], browserContextId }), // Denies every permission.
  ]);
  return browserContextId;
}
