import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { join } from "node:path";
import type { ChannelHandler, CodePage, CodeRuntime } from "@shared/code/desktop-modules";
import { type CodeNews, codeNewsSchema } from "@shared/code/news";
import { ignored } from "@shared/errors/ignored";
import { isUuid } from "@shared/links/new-thread-link";
import { isRecord } from "@shared/values/is-record";
import type { Rectangle } from "../host/app-window";
import type { EmbeddedApplication } from "../host/embedded/embedded-application";
import type { EmbeddedOptions } from "../host/embedded/embedded-page";
import { chordsOf, type Menu } from "../host/menu-bar/menu";
import { isCodeLink } from "./chat-link";
import { refreshInstalledCli } from "./command-line";
import { registerFeatures } from "./features";
import { BRIDGE_SCRIPT, type CodeLayout, isCodeBuilt, updateReplacesCode } from "./layout";
import { codeVersion, DAEMON_MODULE, type LoadedCode, loadCodeModules, type ModuleLoader } from "./modules";
import { type ParentWindow, PopOuts } from "./pop-outs";
import { QuitHandOff } from "./quit";
import type { CodeSecrets } from "./secrets";
import { CodeView } from "./view";
import { viewMenuItems } from "./view-menu";
import { ChromeSwap, type ChromeWindow } from "./window-chrome";

/** How long `openLinkWhenReady` waits for the code page to render before showing it anyway. */
const RENDER_TIMEOUT_MS = 10_000;
/** Opens the app's menu bar, as in the main page. */
const MENU_KEY = "F10";

export type ShowResult = { readonly ok: true } | { readonly ok: false; readonly reason: string };

export interface CodeHostOptions {
  readonly layout: CodeLayout;
  readonly application: Pick<EmbeddedApplication, "createView" | "openWindow">;
  readonly window: ChromeWindow &
    ParentWindow & {
      /** Moves and shrinks the bounds of a new window so that all of it is visible. */
      fitToScreen(bounds: Rectangle): Promise<Rectangle>;
      openDeveloperTools(): void;
      toggleFullScreen(): void;
      resetZoom(): void;
      openMenuBar(): void;
    };
  readonly services: Omit<CodeRuntime, "handle">;
  readonly secrets: CodeSecrets;
  /** The modes besides Orvane and Code that the main page offers. */
  readonly extraModes: () => readonly string[];
  /** Whether the sign-in state allows showing Code. */
  readonly canShow: () => boolean;
  /** Called when the host shows Code without a request from the main page. */
  readonly onShown: () => void;
  /** The app's other menus, whose chords also work in Code. */
  readonly otherMenus: () => readonly Menu[];
  /** Called when the View menu changes, because Code was shown or hidden. */
  readonly onMenuChange: () => void;
  /** Called when the user leaves Code from inside it. */
  readonly onSwitchToOrvane: (mode: "orvane" | "design") => void;
  readonly setBadgeCount: (count: unknown) => void;
  readonly onNews: (news: CodeNews) => void;
  readonly openOutside: (address: string) => Promise<unknown>;
}

/** Shows the code application over the main window. Nothing of that application is loaded before its first use. */
export class CodeHost {
  readonly quit: QuitHandOff;
  readonly #options: CodeHostOptions;
  readonly #require: ModuleLoader;
  readonly #channels = new Map<string, ChannelHandler>();
  readonly #chrome: ChromeSwap;
  readonly #popOuts: PopOuts;
  #code: LoadedCode | undefined;
  #view: CodeView | undefined;
  #viewMenu: Menu["items"] = [];
  #engineReady: Promise<void> | undefined;
  /** The folder that the code page opens when it mounts. */
  #pendingProjectPath: string | null = null;

  constructor(options: CodeHostOptions) {
    const { layout, window, application } = options;
    this.#options = options;
    if (layout.resources) process.env.ORVANE_IDE_RESOURCES_PATH = layout.resources;
    this.#require = createRequire(join(layout.zoravarDist, "main.js"));
    this.#chrome = new ChromeSwap(window);
    this.#popOuts = new PopOuts(window, async (route, bounds) =>
      application.openWindow(route, await window.fitToScreen(bounds), this.#pageOptions()),
    );
    this.quit = new QuitHandOff({
      loaded: () => this.#code,
      loadDaemonModule: () => this.#require(DAEMON_MODULE),
      available: () => this.isAvailable(),
      updateReplacesCode: updateReplacesCode(),
      announceQuit: () => this.#view?.page.send("havrel:event:quitting", {}),
    });
  }

  get visible(): boolean {
    return this.#view?.isVisible === true;
  }

  /** The items of the View menu while Code is visible. */
  get viewMenu(): Menu["items"] | undefined {
    return this.visible ? this.#viewMenu : undefined;
  }

  isAvailable(): boolean {
    return isCodeBuilt(this.#options.layout);
  }

  /** The background colour that the code application last requested; null before it has rendered. */
  chromeBackground(): string | null {
    return this.#chrome.background;
  }

  show(initialRoute?: string): ShowResult {
    if (!this.isAvailable()) return { ok: false, reason: "not-built" };
    if (!this.#options.canShow()) return { ok: false, reason: "signed-out" };
    const code = this.#tryLoad();
    if (!code) return { ok: false, reason: "failed" };
    this.#ensureEngine(code).catch(ignored("it is logged there, and the page reports it and retries"));
    this.#ensureView(code, initialRoute).setVisible(true);
    this.#chrome.applyCodeChrome();
    this.#options.onMenuChange();
    return { ok: true };
  }

  /** Loads the code page without showing it, so that it can report new messages in its chats. */
  loadInBackground(): void {
    const code = this.#options.canShow() && this.#tryLoad();
    if (code) this.#ensureView(code);
  }

  hide(): ShowResult {
    this.#view?.setVisible(false);
    this.#chrome.restoreOrvaneChrome();
    this.#options.onMenuChange();
    return { ok: true };
  }

  /** Opens a link in the code application. Returns whether it was a valid link and Code could be shown. */
  openLink(link: string): boolean {
    const code = isCodeLink(link) && this.#tryLoad();
    if (!code) return false;
    const open = code.orvaneLink.parseOpenLink(link);
    const agent = open ? null : code.agentLink.parseAgentLink(link);
    const hadView = this.#view !== undefined;
    if (!(open || agent) || !this.#showAndNotify(agent ? code.agentLink.agentRoute(agent) : undefined)) return false;
    if (agent && hadView) this.#view?.openAgent(agent);
    if (agent) void this.#popOuts.showChat(agent.agentId);
    if (open?.folder && code.openProject.isExistingAbsoluteDirectory(open.folder)) this.#openProject(open.folder);
    if (open) this.#view?.openBot({ project: open.project, session: open.session });
    return true;
  }

  /** Like `openLink`, but the main page stays on screen until the code page has rendered. */
  async openLinkWhenReady(link: string): Promise<boolean> {
    const code = isCodeLink(link) && this.#tryLoad();
    if (!code) return false;
    const agent = code.orvaneLink.parseOpenLink(link) ? null : code.agentLink.parseAgentLink(link);
    await this.#readyBeforeShowing(code, agent ? code.agentLink.agentRoute(agent) : undefined);
    return this.openLink(link);
  }

  async openFolder(folder: unknown): Promise<boolean> {
    const code = this.#tryLoad();
    if (typeof folder !== "string" || !code?.openProject.isExistingAbsoluteDirectory(folder)) return false;
    await this.#readyBeforeShowing(code);
    if (!this.#showAndNotify()) return false;
    this.#openProject(folder);
    return true;
  }

  /** Selects a bot in the code application without showing it. */
  async selectProject(projectId: unknown): Promise<boolean> {
    if (!isUuid(projectId)) return false;
    const code = this.#tryLoad();
    if (!code || !this.#options.canShow()) return false;
    await this.#readyBeforeShowing(code);
    this.#view?.openBot({ project: projectId.toLowerCase(), session: null });
    return this.#view !== undefined;
  }

  /** Starts the daemon if necessary. Resolves to the module loader, which gives access to the daemon's client. */
  async engine(): Promise<{ readonly require: ModuleLoader }> {
    if (!this.isAvailable()) throw new Error("Orvane Code isn't built on this computer");
    const code = this.#load();
    await this.#ensureEngine(code);
    await code.daemon.prewarmDaemon(); // The daemon may have exited since it was first ready.
    return { require: this.#require };
  }

  /**
   * Lets the code application revoke its keys while the session is still valid. Its secrets are deleted even if that
   * fails.
   */
  async signOutCode(): Promise<void> {
    const { secrets } = this.#options;
    const hadView = this.#view !== undefined;
    await this.#endPhoneAccess();
    if (!hadView && secrets.storedKeys().length === 0) return secrets.clearCodeSecrets();
    this.#popOuts.closeAll();
    const code = this.#tryLoad();
    const isDone = code && (await this.#ensureView(code).signOut());
    if (!isDone) console.warn("[code] Code's sign-out cleanup did not finish; clearing its saved keys here");
    await secrets.clearCodeSecrets();
    if (!hadView && !this.visible) this.#closeView();
  }

  /**
   * Resumes phone access to the shared chats at the start of the app, without showing Code. The code page is loaded
   * too, because it reports the chats that wait for the user, and the phone can continue chats at any time.
   */
  async resumePhoneAccess(): Promise<void> {
    const code = this.#options.secrets.hasPhoneAccess && this.#tryLoad();
    if (code && (await code.phoneAccess.resumePhoneAccess())) this.loadInBackground();
  }

  /**
   * Deletes Code's secrets after every sign-out, because `signOutCode` does not run if the platform rejects the
   * session.
   */
  orvaneSignedOut(): void {
    const clearing = this.#options.secrets.clearCodeSecrets();
    clearing.catch((error) => console.warn("[code] could not clear Code's saved keys", error));
    this.#endPhoneAccess();
    this.#view?.page.send("orvane-host:signed-out");
  }

  orvaneSignedIn(): void {
    this.#view?.reload();
  }

  mainDocumentGone(): void {
    this.#view?.frameGone();
  }

  /**
   * Mounts the code view again after the main document was replaced, or closes it if the user is no longer signed in.
   */
  restoreView(): void {
    if (this.#options.canShow()) this.#view?.mount();
    else this.#closeView();
  }

  async #endPhoneAccess(): Promise<void> {
    await this.#code?.phoneAccess
      .endPhoneAccess()
      .catch((error) => console.warn("[code] phone access did not end", error));
  }

  #showAndNotify(initialRoute?: string): boolean {
    const { ok } = this.show(initialRoute);
    if (ok) this.#options.onShown();
    return ok;
  }

  #switchMode(mode: "orvane" | "design"): void {
    this.hide();
    this.#options.onSwitchToOrvane(mode);
  }

  #openProject(path: string): void {
    const page = this.#view?.page;
    if (page && this.#code?.linkInbox.isReady(page.id)) page.send("havrel:event:open-project", { path });
    else this.#pendingProjectPath = path;
  }

  async #readyBeforeShowing(code: LoadedCode, route?: string): Promise<void> {
    if (this.#options.canShow()) await this.#ensureView(code, route).ready.wait(RENDER_TIMEOUT_MS);
  }

  #ensureView(code: LoadedCode, route = "/"): CodeView {
    this.#view ??= this.#createView(code, route);
    this.#view.mount();
    return this.#view;
  }

  #createView(code: LoadedCode, route: string): CodeView {
    const { application, window, extraModes } = this.#options;
    const modes = extraModes().join(",");
    const menu = viewMenuItems({
      page: () => this.#view?.page,
      openDeveloperTools: window.openDeveloperTools,
      toggleFullScreen: window.toggleFullScreen,
      resetZoom: window.resetZoom,
      leave: () => this.#switchMode("orvane"),
    });
    this.#viewMenu = menu;
    const items = [...menu, ...this.#options.otherMenus().flatMap((other) => other.items)].flatMap((item) =>
      item === "separator" ? [] : { chords: chordsOf(item), click: item.click },
    );
    return new CodeView(application, code, {
      route: modes ? `${route}${route.includes("?") ? "&" : "?"}orvane-host-modes=${modes}` : route,
      page: {
        ...this.#pageOptions(),
        accelerators: [MENU_KEY, ...items.flatMap(({ chords }) => chords)],
        onShortcut(pressed) {
          if (pressed === MENU_KEY) window.openMenuBar();
          else items.find(({ chords }) => chords.includes(pressed))?.click();
        },
      },
      onBroken: () => {
        console.warn("[code] the code page keeps crashing; leaving code");
        if (this.visible) this.#switchMode("orvane");
        this.#closeView();
      },
    });
  }

  #closeView(): void {
    this.#chrome.restoreOrvaneChrome();
    this.#view?.close();
    this.#view = undefined;
    this.#options.setBadgeCount(0);
  }

  #pageOptions(): EmbeddedOptions {
    return {
      bridgeScript: readFileSync(join(this.#options.layout.zoravarDist, BRIDGE_SCRIPT), "utf8"),
      startArguments: ["--orvane-host", `--orvane-host-modes=${this.#options.extraModes().join(",")}`],
      onInvoke: (page, channel, parameters) => {
        const handler = this.#channels.get(channel);
        if (!handler) throw new Error(`No handler for ${channel}`);
        return handler(page, ...parameters);
      },
    };
  }

  /** Starts the daemon, or uses a running one: restarting it would abort turns that another application started. */
  #ensureEngine({ daemon, loginEnv }: LoadedCode): Promise<void> {
    const start = async () => {
      const { status, listen = "?", version = "?" } = await daemon.daemonStatus();
      if (status !== "stopped") return console.log(`[code] using the running daemon (${listen}, v${version})`);
      if (process.platform !== "win32") await loginEnv.inheritLoginShellEnv();
      await daemon.prewarmDaemon();
    };
    this.#engineReady ??= start().catch((error) => {
      console.warn("[code] daemon start failed; Orvane Code will retry", error);
      this.#engineReady = undefined;
      throw error;
    });
    return this.#engineReady;
  }

  #tryLoad(): LoadedCode | undefined {
    try {
      return this.isAvailable() ? this.#load() : undefined;
    } catch (error) {
      console.warn("[code] Orvane Code's desktop modules failed to load", error);
      return undefined;
    }
  }

  #load(): LoadedCode {
    if (this.#code) return this.#code;
    const code = loadCodeModules(this.#require);
    this.#code = code;
    const { layout, services, secrets, setBadgeCount, openOutside } = this.#options;
    const isInstalled = layout.resources !== undefined;
    const override = process.env.HAVREL_ZORAVAR_WINDOW_CONTROLS;
    const chromeMode = code.chrome.resolveChromeMode({ platform: process.platform, override, isInstalled });
    if (chromeMode === "native-mac") this.#chrome.withControls = code.windows.withMacControls;
    const runtime: CodeRuntime = { ...services, handle: (channel, handler) => this.#channels.set(channel, handler) };
    registerFeatures(code, {
      runtime,
      secrets,
      openOutside,
      version: codeVersion(this.#require),
      windows: {
        chromeMode,
        setBadgeCount,
        onChrome: (page, chrome) => this.#viewOf(page) && this.#chrome.setCodeChrome(chrome),
      },
    });
    if (isInstalled) refreshInstalledCli(code.daemon);
    this.#popOuts.register(runtime);
    this.#registerViewChannels(code, runtime);
    return code;
  }

  #registerViewChannels(code: LoadedCode, { handle }: CodeRuntime): void {
    handle("havrel:get-pending-open-project", () => {
      const path = this.#pendingProjectPath;
      this.#pendingProjectPath = null;
      return path;
    });
    handle("havrel:agent-navigation:ready", (page) => code.agentInbox.ready(page.id));
    handle("orvane:deep-link:ready", (page) => code.linkInbox.ready(page.id));
    handle("havrel:window:openNew", (_page, request) => {
      const path = isRecord(request) && request.pendingOpenProjectPath;
      if (typeof path === "string") this.#openProject(path);
    });
    handle("orvane-host:ready", (page) => this.#viewOf(page)?.pageReady());
    handle("orvane-host:sign-out-done", (_page, id) => this.#view?.signOutDone(id));
    handle("orvane-host:news", (_page, news) => this.#options.onNews(codeNewsSchema.parse(news)));
    handle("orvane-host:switch", (_page, mode) => {
      if (mode === "orvane" || (mode === "design" && this.#options.extraModes().includes(mode))) this.#switchMode(mode);
    });
  }

  /** Returns the view that shows this page, or undefined for the page of a pop-out window. */
  #viewOf(page: CodePage): CodeView | undefined {
    return page.id === this.#view?.page.id ? this.#view : undefined;
  }
}
