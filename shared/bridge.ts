import type { CodeBridge } from "./bridge/code";
import type { DesignBridge } from "./bridge/design";
import type { LocalComputerBridge } from "./bridge/local-computer";
import type {
  CompanionAccountBridge,
  CompanionBridge,
  ComputerSharingBridge,
  RemoteClientBridge,
  SavedWorkspacesBridge,
} from "./bridge/remote-access";

/** Adds a listener and returns the function that removes it. */
type Subscribe<Payload = unknown> = (listener: (payload: Payload) => void) => () => void;

type Invoke<Result, Parameters extends readonly unknown[] = []> = (...parameters: Parameters) => Promise<Result>;

/**
 * The API that the desktop shell exposes to the page as the global `vyr`. Every member is optional: a plain browser has
 * no bridge, and a shell exposes only what it implements. A failed request rejects with a message for the user. Values
 * typed `unknown` come from outside and must be validated before use.
 */
export interface DesktopBridge {
  /** The operating system, as Node.js names it: "darwin", "win32" or "linux". */
  readonly platform?: string;
  readonly getCapabilities?: Invoke<unknown>;
  readonly onCapabilitiesChanged?: Subscribe;
  /** Stores the skin, so that the next window opens with its background colour. */
  readonly applySkin?: Invoke<void, [skin: string]>;
  /** Opens an http(s) URL in the user's browser; resolves to false for any other URL. */
  readonly openExternal?: Invoke<false | undefined, [address: string]>;
  /** Brings the window to the front; resolves to false if there is no window. */
  readonly focusWindow?: Invoke<boolean>;
  /** Sets the badge on the app's icon, where the system supports one. */
  readonly setUnreadCount?: (count: number) => void;

  /** Calls the listener with each deep link, including those that arrived before the page subscribed. */
  readonly onDeepLink?: Subscribe<string>;
  /** Calls the listener with the URL of a recipe when the user follows an install link. */
  readonly onPackageInstall?: Subscribe<string>;
  readonly onOpenAppSettings?: Subscribe<"organization" | undefined>;
  /**
   * Calls the listener with the shortcut's keys, such as "Control+Alt+Space", when the user presses the global shortcut
   * of the quick switcher.
   */
  readonly onQuickSwitcher?: Subscribe<string | null>;

  /** Resolves to the path of a dropped or picked file; "" if it is not a file on disk. */
  readonly getPathForFile?: (file: File) => Promise<string>;
  /** Saves a copy of a local file that a bot created; resolves to null if the user cancels. */
  readonly saveFile?: Invoke<string | null, [path: string]>;
  /** Calls the listener with the path of each saved download. */
  readonly onFileSaved?: Subscribe<string>;
  /** Reveals a file or folder in the file manager without opening it; resolves to false if it does not exist. */
  readonly showInFolder?: Invoke<boolean, [path: string]>;
  readonly pickFolder?: Invoke<string | null, [start?: string]>;
  readonly exportDiagnostics?: Invoke<string | null>;

  readonly permStatus?: Invoke<{ readonly mic: string }>;
  readonly permRequestMic?: Invoke<boolean>;
  readonly permOpenSettings?: Invoke<boolean, [pane: "mic" | "screen" | "speech" | "accessibility"]>;
  /** Stores a provider's API key. */
  readonly setCredential?: Invoke<void, [name: string, value: string]>;

  /** The user's encrypted secret store, app information and preview sign-in. */
  readonly orvane?: {
    readonly getSecret: Invoke<string | null, [name: string]>;
    readonly setSecret: Invoke<void, [name: string, value: string]>;
    readonly deleteSecret: Invoke<void, [name: string]>;
    readonly appInfo: Invoke<AppInfo>;
    /** Sets the token with which preview iframes are authenticated from now on. */
    readonly previewAuth: Invoke<void, [platform: string, token: string]>;
  };
  readonly disk?: {
    readonly usage: Invoke<{ readonly total: number; readonly free: number } | null>;
    readonly openStorageSettings: Invoke<boolean>;
  };
  readonly windowControls?: {
    readonly minimize: Invoke<void>;
    readonly toggleMaximize: Invoke<void>;
    readonly close: Invoke<void>;
    readonly state: Invoke<{ readonly maximized: boolean }>;
    readonly onMaximizedChanged: Subscribe<boolean>;
  };
  readonly ide?: { readonly open: Invoke<IdeOpenResult, [target: IdeTarget]> };

  /** Starts dictation with the system's speech recogniser. */
  readonly speechStart?: Invoke<void, [options?: { readonly endpointMs?: number }]>;
  readonly speechStop?: Invoke<void>;
  readonly speechFinish?: Invoke<void>;
  readonly onSpeechTranscript?: Subscribe<{ readonly partial: boolean; readonly text: string }>;
  readonly onSpeechEnd?: Subscribe<{ readonly code: number; readonly reason?: string }>;
  readonly updater?: {
    readonly check: Invoke<UpdaterState>;
    readonly download: Invoke<UpdaterState>;
    readonly install: Invoke<void>;
    /** Delivers the updater's current state, then every change. */
    readonly onState: Subscribe<UpdaterState>;
  };
  readonly localComputer?: LocalComputerBridge;
  readonly code?: CodeBridge;
  readonly design?: DesignBridge;

  // This app's own shell does not support the features below: their members return an empty result or reject.
  readonly screenFrame?: Invoke<unknown>;
  /** Returns synchronously; true permits one screen capture request. */
  readonly beginScreenPreviewIntent?: () => boolean;
  readonly openInstallTerminal?: Invoke<boolean, [command: string]>;
  readonly workspaces?: {
    readonly state: Invoke<{ readonly local: boolean; readonly name: string }>;
    readonly menu: Invoke<void>;
  };
  /** Shows another computer's workspace in this window. `active` in the state is true while it does. */
  readonly remoteClient?: RemoteClientBridge;
  readonly environments?: SavedWorkspacesBridge;
  readonly companion?: CompanionBridge;
  readonly companionAccount?: CompanionAccountBridge;
  readonly routines?: {
    readonly wakeState: Invoke<WakeState>;
    readonly keepAwake: Invoke<WakeState, [enabled: boolean]>;
  };
  readonly localControl?: {
    readonly status: Invoke<{ readonly status: string }>;
    readonly enable: Invoke<unknown>;
    readonly disable: Invoke<unknown>;
    readonly retry: Invoke<unknown>;
  };
  readonly androidDevice?: {
    readonly status: Invoke<{ readonly devices: readonly unknown[] }>;
    readonly frame: Invoke<unknown, [serial: string]>;
    readonly input: Invoke<void, [serial: string, payload: unknown]>;
  };
  readonly zoravarViewer?: {
    readonly open: Invoke<boolean, [address: string, title: string, contextId: string]>;
    readonly close: Invoke<void, [contextId: string]>;
    readonly currentState: Invoke<ViewerState>;
    readonly onState: Subscribe<ViewerState>;
  };
  /** Shows live desktops in native views, which the shell positions above placeholders in the page. */
  readonly zoravarWorkspace?: {
    readonly open: Invoke<unknown, [view: NativeViewPlace & { readonly url: string; readonly title: string }]>;
    readonly layout: Invoke<void, [placements: readonly (NativeViewPlace & { readonly visible: boolean })[]]>;
    /** Makes one view accept user input; null disables input in all views. */
    readonly setInteractive: Invoke<void, [contextId: string | null]>;
    /** Closes one view; without an id, all views. */
    readonly close: Invoke<void, [contextId?: string]>;
    readonly onState: Subscribe;
  };
  readonly computerSharing?: ComputerSharingBridge;
  /** The connection to the organisation that manages this desktop; undefined on any other desktop. */
  readonly organization?: {
    readonly settingsOpened?: Invoke<unknown>;
    readonly state: Invoke<unknown>;
    readonly begin: Invoke<unknown, [input: { readonly portalOrigin: string }]>;
    readonly cancelEnrollment: Invoke<unknown>;
    readonly refresh: Invoke<unknown>;
    readonly disconnect: Invoke<unknown>;
    readonly onState: Subscribe;
  };
  readonly companyBackups?: {
    readonly state: Invoke<unknown>;
    readonly list: Invoke<unknown>;
    readonly create: Invoke<unknown, [input: object]>;
    readonly configureSchedule?: Invoke<unknown, [input: object]>;
    readonly prepareRestore: Invoke<unknown, [input: object]>;
    readonly restore: Invoke<unknown, [input: object]>;
    readonly delete: Invoke<unknown, [input: object]>;
    readonly cancel: Invoke<unknown>;
    readonly onState: Subscribe;
  };
}

/** A window of the shell that shows a bot's live desktop. `contextId` is the bot's id. */
export interface ViewerState {
  readonly open: boolean;
  readonly contextId?: string;
}

export interface NativeViewPlace {
  readonly contextId: string;
  /** The view's position in the page, in whole CSS pixels. */
  readonly bounds: { readonly x: number; readonly y: number; readonly width: number; readonly height: number };
}

export interface AppInfo {
  readonly version: string;
  readonly productName: string;
  /** Whether this is an installed build. */
  readonly packaged: boolean;
  readonly platform: string;
  /** The origin of the app's page. */
  readonly origin: string;
}

/** The target to open in the IDE: a bot, optionally with either one of its threads or an approved local folder. */
export interface IdeTarget {
  readonly projectId: string;
  readonly sessionId?: string;
  readonly folder?: string;
  /** Translated texts for the dialog shown when the IDE is not installed. */
  readonly copy?: { readonly message?: string; readonly detail?: string; readonly ok?: string };
}

/** Whether the IDE opened, or the code of the reason why it did not. */
export type IdeOpenResult = { readonly ok: true } | { readonly ok: false; readonly reason: string };

export interface UpdaterState {
  readonly status:
    | "idle"
    | "checking"
    | "available"
    | "downloading"
    | "preparing"
    | "downloaded"
    | "installing"
    | "handed-off"
    | "error";
  /** The version offered as an update; when idle, the running version. */
  readonly version?: string;
  readonly percent?: number;
  /** The error or a progress text. When idle: "up-to-date", or the reason why the app does not update. */
  readonly message?: string;
  /** "handoff" if the user finishes the installation by pasting `command` into a terminal. */
  readonly installMode?: string;
  readonly command?: string;
  readonly terminalOpened?: boolean;
  /** False if the update cannot be tried again before the app restarts. */
  readonly retryable?: boolean;
}

interface WakeState {
  readonly keepAwake: boolean;
  readonly hold: boolean;
  readonly reason: string;
  readonly at: number | null;
  readonly onBattery: boolean;
}
