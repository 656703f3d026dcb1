import { join } from "node:path";
import { AUTH_STATES, type AuthState } from "@shared/code/session";
import { ignored } from "@shared/errors/ignored";
import { isNetworkPath } from "@shared/links/new-thread-link";
import { RELEASE } from "@shared/start/release";
import { z } from "zod";
import type { AppWindow } from "../host/app-window";
import type { Browser } from "../host/browser";
import { EmbeddedApplication } from "../host/embedded/embedded-application";
import { isFolder } from "../host/is-folder";
import type { Menu } from "../host/menu-bar/menu";
import type { SecretStore } from "../secrets/secret-store";
import { resolveWindowState } from "../window/window-state";
import type { WindowStateStore } from "../window/window-state-store";
import { codeChatLink } from "./chat-link";
import { isCodeDaemonRunning, recordCodeHomeOwner, stopCodeDaemon, switchCodeHome } from "./home";
import { CodeHost } from "./host";
import { type CodeLayout, codeLayout, isCodeBuilt } from "./layout";
import { CODE_ORIGIN, serveCodePage } from "./page-files";
import { CodeSecrets } from "./secrets";
import { SessionRequests } from "./session-requests";

const POP_OUT_BACKGROUND = "#0b0b0b";

const platformSettings = z.object({ backendUrl: z.string() });

/** Restricts the characters of a user id, because it becomes part of a path. */
const userIdSchema = z.string().regex(/^[\w-]{1,128}$/);

const codeHome = (dataFolder: string) => join(dataFolder, "code");

interface Dependencies {
  readonly browser: Browser;
  readonly window: AppWindow;
  readonly windowState: WindowStateStore;
  readonly secrets: SecretStore;
  readonly settings: Promise<object>;
  readonly appDir: string;
  readonly dataFolder: string;
  readonly chooseFolder: () => Promise<string | null>;
  readonly setBadgeCount: (count: unknown) => void;
  readonly openOutside: (address: string) => Promise<unknown>;
  readonly toggleFullScreen: () => void;
  readonly resetZoom: () => void;
  readonly openMenuBar: () => void;
  readonly otherMenus: () => readonly Menu[];
  readonly onMenuChange: () => void;
  /** Shows a dialog about a failure that no control of the page reports. */
  readonly reportFailure: (message: string, detail: string) => void;
}

/** Returns undefined if code mode is disabled or this release does not include the code application. */
export function startCodeMode(dependencies: Dependencies): CodeMode | undefined {
  const { appDir, dataFolder } = dependencies;
  const layout = codeLayout(appDir, RELEASE !== undefined);
  if (process.env.ORVANE_CODE_MODE === "0" || (RELEASE && !isCodeBuilt(layout))) return undefined;
  process.env.HAVREL_HOME = codeHome(dataFolder);
  return new CodeMode(layout, dependencies);
}

/**
 * Connects the code host to the main page: registers its channels, follows the sign-in state, and opens links as soon
 * as the page and the sign-in allow it.
 */
export class CodeMode {
  readonly host: CodeHost;
  readonly secrets: CodeSecrets;
  readonly application: EmbeddedApplication;
  /** The platform's API, with its version path. */
  readonly apiUrl: () => Promise<string>;
  readonly #layout: CodeLayout;
  readonly #page: AppWindow["messages"];
  readonly #sessionRequests: SessionRequests;
  readonly #homeFolder: string;
  #auth: AuthState = "unknown";
  #userId: string | undefined;
  /** The latest switch of Code's home folder to another account. Rejects if the switch failed. */
  #home: Promise<unknown> = Promise.resolve();
  #extraModes: readonly string[] = [];
  readonly #storedSecrets: Pick<SecretStore, "isLocked">;
  readonly #reportFailure: Dependencies["reportFailure"];
  /** The number of chats that wait for the user. */
  #waiting: unknown = 0;
  /** Opens the link or folder that was requested before the user had signed in. */
  #pendingOpen: (() => void) | undefined;

  constructor(layout: CodeLayout, dependencies: Dependencies) {
    const { browser, window, windowState, settings, chooseFolder, setBadgeCount, openOutside } = dependencies;
    const onceClosing = ignored("these calls fail only while the window is loading or closing");
    this.#layout = layout;
    this.#storedSecrets = dependencies.secrets;
    this.#reportFailure = dependencies.reportFailure;
    this.#homeFolder = codeHome(dependencies.dataFolder);
    this.apiUrl = async () => platformSettings.parse(await settings).backendUrl;
    this.#page = window.messages;
    this.#sessionRequests = new SessionRequests((ask) => this.#page.send("code:session-request", ask));
    this.secrets = new CodeSecrets(dependencies.secrets, (op, tokens) =>
      this.#sessionRequests.requestSession(op, tokens),
    );
    this.application = new EmbeddedApplication(browser, window, CODE_ORIGIN);
    this.host = new CodeHost({
      layout,
      application: this.application,
      secrets: this.secrets,
      window: {
        readChrome: () => ({ backgroundColor: windowState.background.color }),
        // The browser places the window's buttons itself, so only the colour applies.
        writeChrome: ({ backgroundColor }) =>
          backgroundColor && window.setThemeColor(backgroundColor).catch(onceClosing),
        bounds: async () => (await window.readPlace()).bounds,
        focus: () => window.bringForward().catch(onceClosing),
        fitToScreen: async (bounds) => resolveWindowState(bounds, await window.workAreas()),
        isOutOfSight: () => window.isOutOfSight().catch(ignored("the window is closing", true)),
        openDeveloperTools: () => void window.openDeveloperTools().catch(onceClosing),
        toggleFullScreen: dependencies.toggleFullScreen,
        resetZoom: dependencies.resetZoom,
        openMenuBar: dependencies.openMenuBar,
      },
      services: {
        chooseFolder,
        apiUrl: this.apiUrl,
        skin: () => windowState.skin,
        session: () => this.secrets.session(),
        refreshSession: () => this.secrets.refresh(),
        phoneAccess: this.secrets.phoneAccess,
        claimHome: () => this.#claimHome(),
      },
      extraModes: () => this.#extraModes,
      canShow: () => this.mayShow,
      otherMenus: dependencies.otherMenus,
      onMenuChange: dependencies.onMenuChange,
      onShown: () => this.#page.send("code:shown"),
      onSwitchToOrvane: (mode) => this.#page.send("code:hidden", mode),
      setBadgeCount: (count) => {
        this.#waiting = count;
        this.#page.send("code:waiting", count);
        setBadgeCount(count);
      },
      onNews: (news) => {
        if (this.mayShow && (news.link || !this.host.visible)) this.#page.send("code:news", news);
      },
      openOutside,
    });
    this.#registerChannels();
  }

  get userId(): string | undefined {
    return this.#userId;
  }

  get mayShow(): boolean {
    return this.#auth === "signed-in" || this.#auth === "unknown";
  }

  handleRequest(request: Request, frameId: string): Response | Promise<Response> {
    const placeholder = this.application.handleRequest(request, frameId, POP_OUT_BACKGROUND);
    return placeholder ?? serveCodePage(this.#layout.appDist, request);
  }

  /** Opens the link as soon as the sign-in allows it. A newer link or folder replaces a waiting one. */
  openLink(link: string): void {
    const folder = (URL.canParse(link) && new URL(link).searchParams.get("folder")?.trim()) || undefined;
    if (folder && isNetworkPath(folder)) {
      this.#reportFailure("The link can't be opened", `Its folder is on another computer: ${folder}`);
      return;
    }
    this.#pendingOpen = () => {
      if (!this.host.openLink(link)) this.#reportFailure("Code can't open the link", `Copy it again: ${link}`);
      else if (folder && !isFolder(folder)) this.#reportMissing(folder);
    };
    this.#openPendingTarget();
  }

  /** Like `openLink`, for a folder from the command line. */
  openFolder(folder: string): void {
    if (!isFolder(folder)) {
      this.#reportMissing(folder);
      return;
    }
    this.#pendingOpen = async () => {
      if (!(await this.host.openFolder(folder))) this.#reportFailure("Code can't open the folder", folder);
    };
    this.#openPendingTarget();
  }

  #reportMissing(folder: string): void {
    this.#reportFailure("The folder can't be opened", `There is no folder ${folder} on this computer.`);
  }

  /** Opens a link now. Returns whether the link was valid, or undefined if Code cannot be shown at the moment. */
  openIfAllowed(link: string): boolean | undefined {
    return this.host.isAvailable() && this.mayShow ? this.host.openLink(link) : undefined;
  }

  /** Hides Code. Call this before the shell shows something of its own in the main page. */
  leaveCode(): void {
    if (!this.host.visible) return;
    this.host.hide();
    this.#page.send("code:hidden", "orvane");
  }

  handleDocumentGone(): void {
    this.#sessionRequests.handleDocumentGone();
    this.host.mainDocumentGone();
  }

  #registerChannels(): void {
    const page = this.#page;
    page.handle("code:show", () => (this.mayShow ? this.host.show() : { ok: false, reason: this.#auth }));
    page.handle("code:hide", () => this.host.hide());
    page.handle("code:visible", () => this.host.visible);
    page.handle("code:count-waiting", () => this.#waiting);
    page.handle("code:open-link", (link) => this.openLink(String(link)));
    page.handle("code:modes", (modes) => {
      this.#extraModes = Array.isArray(modes) && modes.includes("design") ? ["design"] : [];
    });
    page.handle("code:open-chat", (projectId, sessionId) => {
      const link = codeChatLink(projectId, sessionId);
      if (link) this.openLink(link);
      return link !== null;
    });
    page.handle("code:auth", (reported, userId) => {
      const state = AUTH_STATES.find((known) => known === reported);
      if (state) this.#handleAuthReport(state, userIdSchema.safeParse(userId).data);
    });
    page.handle("code:session-reply", (id, reply) => this.#sessionRequests.reply(id, reply));
    page.handle("code:before-signout", () => this.host.signOutCode());
  }

  async #claimHome(): Promise<void> {
    await this.#home;
    if (this.#auth === "signed-out") throw new Error("Sign in to Orvane to use Code.");
    if (this.#userId) recordCodeHomeOwner(this.#homeFolder, this.#userId);
  }

  /** Stops a user's agents when they sign out, and switches to the home folder of the next user. */
  #switchUser(state: AuthState, userId: string | undefined): void {
    this.#userId = userId;
    const switchHome = () => {
      if (state === "signed-out") return stopCodeDaemon(this.#homeFolder);
      return userId ? switchCodeHome(this.#homeFolder, userId) : undefined;
    };
    this.#home = this.#home.then(switchHome, switchHome);
    this.#home.catch((error) => console.warn("[code] could not separate the accounts of Code", error));
  }

  #handleAuthReport(state: AuthState, userId: string | undefined): void {
    // With a locked keyring, the page cannot read its session and reports a sign-out that did not happen.
    const isStillOwner = state === "signed-out" && this.#storedSecrets.isLocked;
    if (!isStillOwner) this.#switchUser(state, userId);
    const couldShow = this.mayShow;
    const isNewDocument = !this.#sessionRequests.bridgeReady.isOpen;
    this.#sessionRequests.bridgeReady.open();
    this.#auth = state;
    if (couldShow && !this.mayShow) {
      this.leaveCode();
      if (!isStillOwner) this.host.orvaneSignedOut();
    } else if (!couldShow && state === "signed-in") this.host.orvaneSignedIn();
    if (isNewDocument) this.host.restoreView();
    if (state === "signed-in") {
      this.host.resumePhoneAccess().catch((error) => console.warn("[code] no phone access", error));
      this.#followRunningAgents().catch((error) => console.warn("[code] could not follow the running agents", error));
    }
    this.#openPendingTarget();
  }

  /**
   * Loads the code page if an earlier run of the app left the daemon running, so that the page can report news of its
   * agents.
   */
  async #followRunningAgents(): Promise<void> {
    await this.#home;
    if (await isCodeDaemonRunning(this.#homeFolder)) this.host.loadInBackground();
  }

  /** Opens the pending link or folder once the current document has reported that the user is signed in. */
  #openPendingTarget(): void {
    const open = this.#pendingOpen;
    if (!open || !this.mayShow || !this.#sessionRequests.bridgeReady.isOpen) return;
    this.#pendingOpen = undefined;
    open();
  }
}
