import { existsSync } from "node:fs";
import { cp, mkdir, readFile, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { writeFileAtomically } from "@shared/files/atomic-write";
import type { BrowserContext, Cookie } from "playwright-core";
import { z } from "zod";
import type { ToolContext } from "../tools/tool";
import { hasDisplay, launchBrowser } from "./launch-browser";
import welcomePage from "./sign-in-page.html?raw";

const CHECK_MS = 1500;

/**
 * The files of a browser profile that contain sign-ins. On some systems, `Local State` contains the encryption key of
 * the cookies.
 */
const SIGN_IN_FILES = [
  "Local State",
  "Default/Cookies",
  "Default/Network/Cookies",
  "Default/Local Storage",
  "Default/IndexedDB",
];

const recordSchema = z.object({ sites: z.array(z.string()), changedAt: z.number() });

type SignInRecord = z.infer<typeof recordSchema>;

/**
 * The website sign-ins that the user has saved for all bots, stored as a browser profile, in which the browser encrypts
 * the cookies. Each thread's own profile starts as a copy of it and later receives newly saved cookies.
 */
export class SignIns {
  readonly #context: ToolContext;
  #window: BrowserContext | undefined;
  #timer: NodeJS.Timeout | undefined;
  #record: SignInRecord | undefined;
  #lastCookies = "";
  /** Resolves once the closing of the sign-in window has been recorded and reported. */
  #saved: Promise<void> | undefined;
  /** The latest use of the profile. The next one waits for it, because two browsers must never share a profile. */
  #lastUse: Promise<unknown> = Promise.resolve();

  constructor(context: ToolContext) {
    this.#context = context;
  }

  /** Opens the window for signing in to websites, or brings it to the front. */
  openWindow(url?: string): Promise<void> {
    return this.#runInOrder(() => this.#openWindow(url));
  }

  async #openWindow(url?: string): Promise<void> {
    const address = url && /^https?:\/\//i.test(url) ? url : undefined;
    try {
      if (!this.#window) {
        if (!hasDisplay()) throw new Error("There is no screen to show the window on.");
        const window = await launchBrowser(this.#context, this.#profile);
        this.#window = window;
        window.once("close", () => this.#windowClosed());
        const closeIfEmpty = () => {
          // On macOS, the browser keeps running without a window, so end it. Elsewhere, it ends by itself, and this
          // waits until it has saved the cookies.
          if (window.pages().length === 0) void this.#runInOrder(() => window.close());
        };
        for (const page of window.pages()) page.once("close", closeIfEmpty);
        window.on("page", (page) => page.once("close", closeIfEmpty));
        this.#timer = setInterval(() => void this.#checkForChanges().catch(ignored("the window is closing")), CHECK_MS);
        const [page] = window.pages();
        await (address ? page?.goto(address) : page?.setContent(welcomePage));
      } else if (address) await (await this.#window.newPage()).goto(address);
      await this.#window?.pages().at(-1)?.bringToFront();
      await this.reportSites();
    } catch (error) {
      await this.reportSites(
        `The sign-in window could not be opened: ${error instanceof Error ? error.message.split("\n", 1)[0] : error}`,
      );
    }
  }

  /** Deletes all sign-ins. The caller must delete the threads' profiles, which contain copies. */
  async clear(): Promise<void> {
    await this.#window?.close();
    await rm(this.#profile, { recursive: true, force: true });
    this.#record = { sites: [], changedAt: Date.now() };
    await this.#save();
    await this.reportSites();
  }

  async reportSites(error?: string): Promise<void> {
    const { sites } = await this.#read();
    this.#context.send({ type: "sign-in-sites", sites, open: this.#window !== undefined, ...(error && { error }) });
  }

  /** Copies the sign-ins to a thread's new profile. Call this before its browser starts. */
  copyToProfile(profile: string): Promise<void> {
    return this.#runInOrder(() => this.#copyToProfile(profile));
  }

  async #copyToProfile(profile: string): Promise<void> {
    // Skip this while the sign-in window is open, because the profile is in use. `updateCookies` then adds the cookies.
    if (existsSync(profile) || this.#window || !existsSync(this.#profile)) return;
    const { changedAt } = await this.#read();
    await mkdir(profile, { recursive: true, mode: 0o700 });
    for (const name of SIGN_IN_FILES) {
      if (existsSync(join(this.#profile, name)))
        await cp(join(this.#profile, name), join(profile, name), { recursive: true });
    }
    await writeFile(timestampFile(profile), String(changedAt));
  }

  /** Adds the saved cookies to a thread's browser if they have changed since its last update. */
  async updateCookies(browser: BrowserContext, profile: string): Promise<void> {
    const { changedAt, sites } = await this.#read();
    const known = Number(
      await readFile(timestampFile(profile), "utf8").catch(ignored("the profile has no sign-ins yet", "0")),
    );
    if (sites.length === 0 || known >= changedAt) return;
    await browser.addCookies([...(await this.#runInOrder(() => this.#cookies()))]);
    await writeFile(timestampFile(profile), String(changedAt));
  }

  async close(): Promise<void> {
    await this.#window?.close();
    await this.#saved;
  }

  get #profile(): string {
    return join(this.#context.settings.start?.browserRoot ?? "", "sign-ins");
  }

  #runInOrder<Result>(use: () => Promise<Result>): Promise<Result> {
    const done = this.#lastUse.then(use, use);
    this.#lastUse = done;
    return done;
  }

  async #cookies(): Promise<readonly Cookie[]> {
    if (this.#window) return this.#window.cookies();
    const browser = await launchBrowser(this.#context, this.#profile, { isVisible: false });
    return browser.cookies().finally(() => browser.close());
  }

  /** Records which sites store data about the user, and when that last changed. */
  async #checkForChanges(): Promise<void> {
    if (!this.#window) return;
    const cookies = await this.#window.cookies();
    const state = JSON.stringify(cookies.map(({ name, domain, value }) => [name, domain, value]));
    if (state === this.#lastCookies) return;
    this.#lastCookies = state;
    const addresses = this.#window.pages().map((page) => page.url());
    const sites = new Set((await this.#read()).sites);
    for (const address of addresses.filter((url) => url.startsWith("http"))) {
      const { hostname } = new URL(address);
      if (cookies.some(({ domain }) => `.${hostname}`.endsWith(`.${domain.replace(/^\./, "")}`)))
        sites.add(hostname.replace(/^www\./, ""));
    }
    this.#record = { sites: [...sites].sort(), changedAt: Date.now() };
    await this.#save();
    await this.reportSites();
  }

  #windowClosed(): void {
    clearInterval(this.#timer);
    this.#window = undefined;
    this.#lastCookies = "";
    // Treat the sign-ins as changed now, because the user may have signed in to a site since the last check.
    this.#record = this.#record && { ...this.#record, changedAt: Date.now() };
    this.#saved = this.#save().then(() => this.reportSites());
  }

  async #read(): Promise<SignInRecord> {
    this.#record ??= await readFile(this.#recordFile, "utf8")
      .then((text) => recordSchema.parse(JSON.parse(text)))
      .catch((error) => {
        if (error.code !== "ENOENT") this.#context.log(`the saved sign-ins can't be listed: ${reasonOf(error)}`);
        return { sites: [], changedAt: 0 };
      });
    return this.#record;
  }

  async #save(): Promise<void> {
    if (this.#record) writeFileAtomically(this.#recordFile, JSON.stringify(this.#record));
  }

  get #recordFile(): string {
    return `${this.#profile}.json`;
  }
}

/** Returns the path of the file that contains the time of the latest sign-ins in a thread's profile. */
function timestampFile(profile: string): string {
  return join(profile, "sign-ins-from");
}
