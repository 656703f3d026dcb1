import type { CodeBridge } from "./bridge/code";
import type { DesignBridge } from "./bridge/design";
import type { LocalComputerBridge } from "./bridge/local-computer";

/** Takes a listener and gives back the way to end it. */
export type Subscribe<Payload = unknown> = (listener: (payload: Payload) => void) => () => void;

type Ask<Answer, Parameters extends readonly unknown[] = []> = (...parameters: Parameters) => Promise<Answer>;

/**
 * What the desktop window offers the page, as the global `vyr`. Every member may be absent: in a plain browser there
 * is no bridge at all, and a window offers only what has something behind it. A request fails with a sentence for the
 * person. What comes from outside this program, like a report or a state, is read before it is used.
 */
export interface DesktopBridge {
  /** The system the window runs on, as Node.js names it: "darwin", "win32", "linux". */
  readonly platform?: string;
  readonly getCapabilities?: Ask<unknown>;
  readonly onCapabilitiesChanged?: Subscribe;
  /** The window keeps the skin's colour for its next start. */
  readonly applySkin?: Ask<void, [skin: string]>;
  /** Opens a web address in the person's browser; false for anything else. */
  readonly openExternal?: Ask<false | undefined, [address: string]>;
  /** Brings the window forward; false without one. */
  readonly focusWindow?: Ask<boolean>;
  /** Shown at the app's icon, where the system can. */
  readonly setUnreadCount?: (count: number) => void;

  /** Links from outside, also those that came before anybody listened. */
  readonly onDeepLink?: Subscribe<string>;
  /** Addresses of recipes that a link asks to install. */
  readonly onPackageInstall?: Subscribe<string>;
  readonly onOpenAppSettings?: Subscribe<"organization" | undefined>;
  /** With the keys that opened the quick switcher from outside the app. */
  readonly onQuickSwitcher?: Subscribe<string | null>;

  /** Where a dropped or picked file lies on this computer; "" when it lies nowhere. */
  readonly getPathForFile?: (file: File) => Promise<string>;
  /** Saves a copy of a file that a bot made here; null when the person chose no place for it. */
  readonly saveFile?: Ask<string | null, [path: string]>;
  /** Shows a file or folder in the file manager and never opens it; false when it is not there. */
  readonly showInFolder?: Ask<boolean, [path: string]>;
  readonly pickFolder?: Ask<string | null, [start?: string]>;
  readonly exportDiagnostics?: Ask<string | null>;

  readonly permStatus?: Ask<{ readonly mic: string }>;
  readonly permRequestMic?: Ask<boolean>;
  readonly permOpenSettings?: Ask<boolean, [pane: "mic" | "screen" | "speech" | "accessibility"]>;
  /** Keeps a provider's key. The page cannot read it back. */
  readonly setCredential?: Ask<void, [name: string, value: string]>;

  /** Encrypted storage for named secrets of this person, and what belongs to the platform. */
  readonly orvane?: {
    readonly getSecret: Ask<string | null, [name: string]>;
    readonly setSecret: Ask<void, [name: string, value: string]>;
    readonly deleteSecret: Ask<void, [name: string]>;
    readonly appInfo: Ask<AppInfo>;
    /** From now on frames that show what a bot serves are signed in with this token. */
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

  /** Dictation by the system's own speech recogniser. */
  readonly speechStart?: Ask<void, [options?: { readonly endpointMs?: number }]>;
  readonly speechStop?: Ask<void>;
  readonly speechFinish?: Ask<void>;
  readonly onSpeechTranscript?: Subscribe<{ readonly partial: boolean; readonly text: string }>;
  readonly onSpeechEnd?: Subscribe<{ readonly code: number; readonly reason?: string }>;
  readonly updater?: {
    readonly check: Ask<UpdaterState>;
    readonly download: Ask<UpdaterState>;
    readonly install: Ask<void>;
    /** The state now, and each later one. */
    readonly onState: Subscribe<UpdaterState>;
  };
  readonly localComputer?: LocalComputerBridge;
  readonly code?: CodeBridge;
  readonly design?: DesignBridge;

  // Nothing stands behind what follows: each member answers that there is nothing, or refuses.
  readonly screenFrame?: Ask<unknown>;
  /** Answers at once: true allows one request for a picture of the screen. */
  readonly beginScreenPreviewIntent?: () => boolean;
  readonly openInstallTerminal?: Ask<boolean, [command: string]>;
  readonly workspaces?: {
    readonly state: Ask<{ readonly local: boolean; readonly name: string }>;
    readonly menu: Ask<void>;
  };
  /** Active when this window shows the workspace of another computer. */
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
  /** Only on a desktop that an organisation manages. */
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
  /** Of the app's page. */
  readonly origin: string;
}

/** A bot, and at most one of: a thread of it, or an approved folder of this computer. */
export interface IdeTarget {
  readonly projectId: string;
  readonly sessionId?: string;
  readonly folder?: string;
  /** What to say when the application is missing. */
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
