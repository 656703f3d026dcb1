import type { CodeBridge } from "./bridge/code";
import type { DesignBridge } from "./bridge/design";
import type { LocalComputerBridge } from "./bridge/local-computer";

/** Adds a listener and returns the function that removes it. */
export type Subscribe<Payload = unknown> = (listener: (payload: Payload) => void) => () => void;

type Ask<Answer, Parameters extends readonly unknown[] = []> = (...parameters: Parameters) => Promise<Answer>;

/**
 * The API that the desktop shell exposes to the page as the global `vyr`. Every member is optional: a plain browser has
 * no bridge, and a shell exposes only what it implements. A failed request rejects with a message for the user. Values
 * typed `unknown` come from outside and must be validated before use.
 */
export interface DesktopBridge {
  /** The operating system, as Node.js names it: "darwin", "win32" or "linux". */
  readonly platform?: string;
  readonly getCapabilities?: Ask<unknown>;
  readonly onCapabilitiesChanged?: Subscribe;
  /** Stores the skin, so that the next window opens with its background colour. */
  readonly applySkin?: Ask<void, [skin: string]>;
  /** Opens an http(s) URL in the user's browser; resolves to false for any other URL. */
  readonly openExternal?: Ask<false | undefined, [address: string]>;
  /** Brings the window to the front; resolves to false if there is no window. */
  readonly focusWindow?: Ask<boolean>;
  /** Sets the badge on the app's icon, where the system supports one. */
  readonly setUnreadCount?: (count: number) => void;

  /** Delivers deep links, including those that arrived before the page subscribed. */
  readonly onDeepLink?: Subscribe<string>;
  /** Delivers the recipe URL of an install link. */
  readonly onPackageInstall?: Subscribe<string>;
  readonly onOpenAppSettings?: Subscribe<"organization" | undefined>;
  /** Delivers the global shortcut that opened the quick switcher. */
  readonly onQuickSwitcher?: Subscribe<string | null>;

  /** Resolves to the path of a dropped or picked file; "" if it is not a file on disk. */
  readonly getPathForFile?: (file: File) => Promise<string>;
  /** Saves a copy of a local file that a bot created; resolves to null if the user cancels. */
  readonly saveFile?: Ask<string | null, [path: string]>;
  /** Reveals a file or folder in the file manager without opening it; resolves to false if it does not exist. */
  readonly showInFolder?: Ask<boolean, [path: string]>;
  readonly pickFolder?: Ask<string | null, [start?: string]>;
  readonly exportDiagnostics?: Ask<string | null>;

  readonly permStatus?: Ask<{ readonly mic: string }>;
  readonly permRequestMic?: Ask<boolean>;
  readonly permOpenSettings?: Ask<boolean, [pane: "mic" | "screen" | "speech" | "accessibility"]>;
  /** Stores a provider's API key. */
  readonly setCredential?: Ask<void, [name: string, value: string]>;

  /** The user's encrypted secret store, app information and preview sign-in. */
  readonly orvane?: {
    readonly getSecret: Ask<string | null, [name: string]>;
    readonly setSecret: Ask<void, [name: string, value: string]>;
    readonly deleteSecret: Ask<void, [name: string]>;
    readonly appInfo: Ask<AppInfo>;
    /** Sets the token with which preview iframes are authenticated from now on. */
    readonly previewAuth: Ask<void, [platform: string, token: string]>;
  };
  readonly disk?: {
    readonly usage: Ask<{ readonly total: number; readonly free: number } | null>;
    readonly openStorageSettings: Ask<boolean>;
  };
  readonly windowControls?: {
    readonly minimize: Ask<void>;
    readonly toggleMaximize: Ask<void>;
    readonly close: Ask<void>;
    readonly state: Ask<{ readonly maximized: boolean }>;
    readonly onMaximizedChanged: Subscribe<boolean>;
  };
  readonly ide?: { readonly open: Ask<IdeAnswer, [target: IdeTarget]> };

  /** Starts dictation with the system's speech recogniser. */
  readonly speechStart?: Ask<void, [options?: { readonly endpointMs?: number }]>;
  readonly speechStop?: Ask<void>;
  readonly speechFinish?: Ask<void>;
  readonly onSpeechTranscript?: Subscribe<{ readonly partial: boolean; readonly text: string }>;
  readonly onSpeechEnd?: Subscribe<{ readonly code: number; readonly reason?: string }>;
  readonly updater?: {
    readonly check: Ask<UpdaterState>;
    readonly download: Ask<UpdaterState>;
    readonly install: Ask<void>;
    /** Delivers the current state and every change. */
    readonly onState: Subscribe<UpdaterState>;
  };
  readonly localComputer?: LocalComputerBridge;
  readonly code?: CodeBridge;
  readonly design?: DesignBridge;

  // The members below are not implemented: each returns an empty result or rejects.
  readonly screenFrame?: Ask<unknown>;
  /** Synchronous; true permits one screen capture request. */
  readonly beginScreenPreviewIntent?: () => boolean;
  readonly openInstallTerminal?: Ask<boolean, [command: string]>;
  readonly workspaces?: {
    readonly state: Ask<{ readonly local: boolean; readonly name: string }>;
    readonly menu: Ask<void>;
  };
  /** `active` is true when this window shows another computer's workspace. */
  readonly remoteClient?: {
    readonly active?: boolean;
    readonly state: Ask<{ readonly active: boolean }>;
    readonly pair: Ask<unknown, [endpoint: string, code: string]>;
    readonly disconnect: Ask<unknown>;
  };
  readonly environments?: {
    readonly state: Ask<unknown>;
    readonly switch: Ask<void, [id: string]>;
    readonly addFromLink: Ask<{ readonly ok: boolean; readonly error?: string }, [link: string, name: string]>;
    readonly forget: Ask<void, [id: string]>;
    readonly onOpenSettings: Subscribe<string | undefined>;
  };
  readonly companion?: {
    readonly state: Ask<unknown>;
    readonly start: Ask<unknown>;
    readonly stop: Ask<unknown>;
    readonly refreshTailscale: Ask<unknown>;
    readonly keepAwake: Ask<unknown, [enabled: boolean]>;
    readonly pairing: Ask<unknown, [open: boolean, expectedToken?: string]>;
    readonly cloudZoravar: Ask<unknown, [deviceId: string, allowed: boolean]>;
    readonly revoke: Ask<unknown, [deviceId: string]>;
  };
  readonly companionAccount?: {
    readonly state: Ask<unknown>;
    readonly requestCode: Ask<unknown, [email: string]>;
    readonly verifyCode: Ask<unknown, [email: string, code: string]>;
    readonly retry: Ask<unknown>;
    readonly signOut: Ask<unknown>;
  };
  readonly routines?: { readonly wakeState: Ask<WakeState>; readonly keepAwake: Ask<WakeState, [enabled: boolean]> };
  readonly localControl?: {
    readonly status: Ask<{ readonly status: string }>;
    readonly enable: Ask<unknown>;
    readonly disable: Ask<unknown>;
    readonly retry: Ask<unknown>;
  };
  readonly androidDevice?: {
    readonly status: Ask<{ readonly devices: readonly unknown[] }>;
    readonly frame: Ask<unknown, [serial: string]>;
    readonly input: Ask<void, [serial: string, payload: unknown]>;
  };
  readonly zoravarViewer?: {
    readonly open: Ask<boolean, [address: string, title: string, contextId: string]>;
    readonly close: Ask<void, [contextId: string]>;
    readonly currentState: Ask<{ readonly open: boolean }>;
    readonly onState: Subscribe;
  };
  readonly zoravarWorkspace?: {
    readonly open: Ask<unknown, [viewer: object]>;
    readonly layout: Ask<void, [placements: readonly object[]]>;
    readonly setInteractive: Ask<void, [contextId: string]>;
    readonly close: Ask<void, [contextId: string]>;
    readonly onState: Subscribe;
  };
  readonly computerSharing?: {
    readonly state: Ask<{ readonly shared: boolean }, [workspaceId: string]>;
    readonly chooseFolder: Ask<string | null>;
    readonly save: Ask<void, [workspaceId: string, grant: object]>;
    readonly revoke: Ask<void, [workspaceId: string]>;
  };
  /** Present only on a desktop managed by an organisation. */
  readonly organization?: {
    readonly settingsOpened?: Ask<unknown, [isOpen: boolean]>;
    readonly state: Ask<unknown>;
    readonly begin: Ask<unknown, [input: { readonly portalOrigin: string }]>;
    readonly cancelEnrollment: Ask<unknown>;
    readonly refresh: Ask<unknown>;
    readonly disconnect: Ask<unknown>;
    readonly onState: Subscribe;
  };
  readonly companyBackups?: {
    readonly state: Ask<unknown>;
    readonly list: Ask<unknown>;
    readonly create: Ask<unknown, [input: object]>;
    readonly configureSchedule: Ask<unknown, [input: object]>;
    readonly prepareRestore: Ask<unknown, [input: object]>;
    readonly restore: Ask<unknown, [input: object]>;
    readonly delete: Ask<unknown, [input: object]>;
    readonly cancel: Ask<unknown>;
    readonly onState: Subscribe;
  };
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

/** What to open in the IDE: a bot, optionally with either one of its threads or an approved local folder. */
export interface IdeTarget {
  readonly projectId: string;
  readonly sessionId?: string;
  readonly folder?: string;
  /** Translated texts for the dialog shown when the IDE is not installed. */
  readonly copy?: { readonly message?: string; readonly detail?: string; readonly ok?: string };
}

export type IdeAnswer = { readonly ok: true } | { readonly ok: false; readonly reason: string };

export interface UpdaterState {
  readonly status: "idle" | "checking" | "available" | "downloading" | "downloaded" | "installing" | "error";
  readonly version?: string;
  readonly percent?: number;
  readonly message?: string;
}

interface WakeState {
  readonly keepAwake: boolean;
  readonly hold: boolean;
  readonly reason: string;
  readonly at: number | null;
  readonly onBattery: boolean;
}
