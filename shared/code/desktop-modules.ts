/** The interfaces between the shell and the code application's desktop modules. See docs/code-mode.md. */

import type { CodeSession, SessionResult } from "./session";

/** The page of the code view or of one of its pop-out windows. Only these pages can call the modules' channels. */
export interface CodePage {
  /** The page's id, which stays the same when the page reloads. */
  readonly id: number;
  send(channel: string, payload?: unknown): void;
}

export type ChannelHandler = (page: CodePage, ...parameters: unknown[]) => unknown;

/** One entry of the shell's encrypted secret store, which no page can read. A sign-out deletes it. */
export interface PrivateSecret {
  read(): Promise<string | null>;
  write(text: string): Promise<void>;
  delete(): Promise<void>;
}

/** The shell's services, passed to each module's `register`. */
export interface CodeRuntime {
  handle(channel: string, handler: ChannelHandler): void;
  chooseFolder(): Promise<string | null>;
  /** Resolves to the base URL of the platform's API, including the version path. */
  apiUrl(): Promise<string>;
  skin(): string;
  /** Resolves to the main page's session; null if nobody is signed in. */
  session(): Promise<CodeSession | null>;
  refreshSession(): Promise<SessionResult>;
  readonly phoneAccess: PrivateSecret;
  /**
   * Resolves once the home folder belongs to the signed-in user; rejects if nobody is signed in. Await this before
   * starting a daemon.
   */
  claimHome(): Promise<void>;
}

export interface WindowChrome {
  readonly backgroundColor?: string | undefined;
  /** The position of the macOS window buttons. */
  readonly buttonPosition?: { readonly x: number; readonly y: number } | undefined;
}

type ChromeMode = "native-mac" | "system";

export interface AgentTarget {
  readonly serverId: string;
  readonly agentId: string;
}

/** A request to show a bot, and optionally one of its threads. */
export interface BotTarget {
  readonly project: string;
  readonly session: string | null;
}

/** Holds the latest target for a page until that page can receive it. */
export interface Inbox<Target> {
  loading(pageId: number): void;
  /** Marks the page as ready to receive targets. Returns the target that was held for it, if any. */
  ready(pageId: number): Target | null;
  isReady(pageId: number): boolean;
  remove(pageId: number): void;
  /** Returns the target if the page is ready, so that the caller sends it now; otherwise stores it. */
  deliverOrQueue(pageId: number, target: Target): Target | null;
}

export interface DaemonStatus {
  readonly status: "running" | "starting" | "stopped";
  readonly listen?: string;
  readonly version?: string;
}

interface DesktopSettings {
  read(): { readonly keepRunningAfterQuit: boolean };
}

export interface QuitStop {
  readonly settings: DesktopSettings;
  readonly isOwnDaemonRunning: () => boolean;
  readonly stopDaemon: () => Promise<void>;
}

export interface WindowManagerOptions {
  readonly chromeMode: ChromeMode;
  readonly setBadgeCount: (count: unknown) => void;
  readonly onChrome: (page: CodePage, chrome: WindowChrome) => void;
}

interface Feature {
  register(runtime: CodeRuntime): void;
}

export interface CodeModules {
  readonly daemon: {
    register(runtime: CodeRuntime, overrides: Readonly<Record<string, () => unknown>>): void;
    daemonStatus(): Promise<DaemonStatus>;
    /** Starts a daemon before it is needed; resolves once it runs. */
    prewarmDaemon(): Promise<void>;
    isOwnDaemonRunning(): boolean;
    stopDaemon(reason: "quit"): Promise<void>;
    prepareForUpdateInstall(options: { readonly alwaysStopDaemon: boolean }): Promise<void>;
    cliPaths(): { readonly installed: string; readonly bundled: string };
    installCli(): Promise<void>;
  };
  readonly transport: { closeAllTransportSessions(): void };
  readonly quit: { stopDaemonOnQuit(stop: QuitStop): Promise<void> };
  readonly settings: { readonly settingsStore: DesktopSettings };
  readonly loginEnv: { inheritLoginShellEnv(): Promise<void> };
  readonly windows: {
    register(runtime: CodeRuntime, options: WindowManagerOptions): void;
    /** Returns the chrome with the macOS window buttons placed for the code page's header. */
    withMacControls(chrome: WindowChrome): WindowChrome;
  };
  readonly hostContents: Feature;
  readonly chrome: {
    resolveChromeMode(facts: { platform: string; override: string | undefined; isInstalled: boolean }): ChromeMode;
  };
  readonly dialogs: Feature;
  readonly notifications: Feature;
  readonly opener: { createOpener(open: (address: string) => Promise<unknown>): (value: unknown) => Promise<void> };
  readonly editors: Feature;
  readonly automation: Feature;
  readonly zoravarApp: Feature;
  readonly phoneAccess: Feature & {
    /** Turns phone access on again at start-up, if it was on when the app last quit. Resolves to whether it is on. */
    resumePhoneAccess(): Promise<boolean>;
    /** Ends phone access. Called when the user signs out. */
    endPhoneAccess(): Promise<void>;
  };
  readonly snapshot: Feature;
  readonly menu: Feature;
  readonly browserHost: Feature;
  readonly webviews: Feature;
  readonly navigation: {
    readonly AgentNavigationInbox: new () => Inbox<AgentTarget>;
    readonly DeepLinkInbox: new () => Inbox<BotTarget>;
  };
  readonly openProject: { isExistingAbsoluteDirectory(path: string): boolean };
  readonly agentLink: { parseAgentLink(link: string): AgentTarget | null; agentRoute(target: AgentTarget): string };
  readonly orvaneLink: {
    readonly ORVANE_DEEP_LINK_EVENT: string;
    parseOpenLink(link: string): (BotTarget & { readonly folder: string | null }) | null;
  };
}
