import type { AppRole, DefaultApps, WorkerAction } from "../this-pc/worker-messages";

type Invoke<Result, Parameters extends readonly unknown[] = []> = (...parameters: Parameters) => Promise<Result>;
type Subscribe<Payload> = (listener: (payload: Payload) => void) => () => void;

/** The shell's status report on bots working on this computer. */
export interface LocalComputerStatus {
  readonly paired: boolean;
  /** The user whose account this computer is paired with; missing in old pairings. */
  readonly userId?: string | undefined;
  readonly deviceId: string | null;
  /** The device ids with which other accounts have paired this computer, by user id. */
  readonly deviceIdsOfOthers?: Readonly<Record<string, string>>;
  readonly deviceName: string;
  readonly platform: string;
  readonly connection: string;
  readonly halted: boolean;
  /** When all bots on this computer were last stopped; missing if that was before the app started. */
  readonly haltedAt?: number | undefined;
  /** The pids of processes that survived the last stop. */
  readonly survivors: readonly number[];
  readonly folders: readonly (ApprovedFolder & { readonly exists: boolean })[];
  readonly stopShortcut: string;
  readonly stopShortcutRegistered: boolean;
  readonly stopping: boolean;
  /** Whether the last stop is confirmed to have ended all processes; null until the first stop. */
  readonly stopConfirmed: boolean | null;
  readonly inputsReleased: boolean;
  readonly zoravarControl: boolean;
  readonly zoravarSupported: boolean;
  readonly keepAwake: { readonly enabled: boolean; readonly active: boolean; readonly onBattery: boolean };
  readonly defaults: DefaultApps;
  readonly fast: { readonly configured: boolean; readonly enabled: boolean; readonly usage: FastUsage };
  readonly chrome: { readonly connected: boolean; readonly version: string | null; readonly extensionFolder: string };
  readonly signIns: { readonly sites: readonly string[]; readonly open: boolean; readonly error: string | null };
  readonly controlling: boolean;
  readonly currentAction: { readonly label: string; readonly thread: string | null; readonly since: number } | null;
  /** The bots' latest actions, oldest first; `at` is the time of an action's last change. */
  readonly actions: readonly (WorkerAction & { readonly at: number })[];
}

interface FastUsage {
  readonly runs: number;
  readonly steps: number;
  readonly decisions: number;
  /** The cost of all fast runs, in US dollars. */
  readonly cost: number;
  readonly seconds: number;
  readonly last: {
    readonly status: string;
    readonly steps: number;
    readonly seconds: number;
    readonly cost: number;
    readonly at: number;
  } | null;
}

export interface ApprovedFolder {
  readonly path: string;
  readonly name: string;
}

type InvokeForStatus<Parameters extends readonly unknown[] = []> = Invoke<LocalComputerStatus, Parameters>;

/**
 * Controls the work of bots on this computer. Only a shell dialog can approve a folder: the page can revoke an approval
 * but never grant one.
 */
export interface LocalComputerBridge {
  readonly status: InvokeForStatus;
  readonly onState: Subscribe<LocalComputerStatus>;
  /**
   * Pairs this computer. With only `userId`, restores that user's earlier pairing, or rejects if there is none. A
   * pairing without an owner, which an earlier version has stored, becomes that user's.
   */
  readonly pair: InvokeForStatus<
    [
      pairing: {
        /** The signed-in user's id. Folders, sign-ins and keys that belong to other users are kept but not used. */
        readonly userId: string;
        readonly tunnelId?: string;
        readonly token?: string;
        readonly apiUrl?: string;
        readonly deviceName?: string;
      },
    ]
  >;
  readonly unpair: InvokeForStatus;
  readonly pickFolder: Invoke<ApprovedFolder | null, [start?: string]>;
  /** Asks the user to approve a folder; resolves to null on denial. */
  readonly allowFolder: Invoke<ApprovedFolder | null, [folder: string]>;
  readonly forgetFolder: InvokeForStatus<[folder: string]>;
  /**
   * Resolves a folder that the user chose. `path` is the result with symlinks resolved; show it when you ask the user
   * about the folder.
   */
  readonly checkFolder: Invoke<
    { readonly path: string; readonly exists: boolean; readonly approved: boolean },
    [folder: string]
  >;
  readonly listFiles: Invoke<
    readonly { readonly path: string; readonly rel: string; readonly root: string }[],
    [folders: readonly string[]]
  >;
  readonly halt: InvokeForStatus<[reason: string, threadId?: string]>;
  readonly resume: InvokeForStatus;
  readonly beginRun: Invoke<boolean, [threadId: string, runId?: string]>;
  readonly threadGone: Invoke<boolean, [threadId: string]>;
  readonly setThreadFolders: Invoke<boolean, [folders: Readonly<Record<string, readonly string[]>>]>;
  readonly reconnect: InvokeForStatus;
  readonly announce: Invoke<boolean>;
  readonly setDefaults: InvokeForStatus<[choices: Partial<Record<AppRole, string | null>>]>;
  readonly setZoravarControl: InvokeForStatus<[isOn: boolean]>;
  readonly setKeepAwake: InvokeForStatus<[isOn: boolean]>;
  readonly setFastKey: InvokeForStatus<[key: string | null]>;
  readonly setFastEnabled: InvokeForStatus<[isOn: boolean]>;
  readonly testFast: Invoke<unknown, [key?: string]>;
  readonly fastSelfTest: Invoke<
    unknown,
    [job: { readonly goal: string; readonly url: string; readonly values: unknown }]
  >;
  readonly showChromeExtension: Invoke<string>;
  readonly signInOpen: InvokeForStatus<[address?: string]>;
  readonly signInClear: InvokeForStatus;
  readonly signInRefresh: InvokeForStatus;
  readonly onPermissionRequest: Subscribe<unknown>;
  readonly askPermission: Invoke<"allow" | "deny", [question: { readonly message: string; readonly detail: string }]>;
  /** Delivers a screenshot that the page must upload to a thread's cloud computer. */
  readonly onDeliver: Subscribe<{
    readonly requestId: string;
    readonly image: string;
    readonly mime: string;
    readonly width: number;
    readonly height: number;
    readonly thread: string;
  }>;
  readonly delivered: Invoke<
    void,
    [result: { readonly requestId: string; readonly path?: string; readonly error?: string }]
  >;
}
