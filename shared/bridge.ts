/**
 * What the desktop window offers the page, as the global `vyr`. Every member may be absent: in a plain browser there
 * is no bridge at all, and an older window may lack what a newer page knows.
 */
export interface DesktopBridge {
  /** The system the window runs on, as Node.js names it: "darwin", "win32", "linux". */
  readonly platform?: string;
  readonly applySkin?: (skin: string) => void;
  readonly openExternal?: (address: string) => void;
  /** Shows a file in the system's file manager; false when there is no such file. */
  readonly showInFolder?: (path: string) => Promise<boolean>;
  /** Encrypted storage for named secrets of this person. */
  readonly orvane?: {
    readonly getSecret: (name: string) => Promise<string | null>;
    readonly setSecret: (name: string, value: string) => Promise<void>;
    readonly deleteSecret: (name: string) => Promise<void>;
    /** Adds the person's sign-in to the previews below the platform's address from now on. */
    readonly previewAuth?: (platformUrl: string, token: string) => Promise<unknown>;
  };
  /** Work of bots on the person's own computer. */
  readonly localComputer?: {
    readonly halt: (reason: string, threadId?: string) => Promise<unknown>;
    readonly status?: () => Promise<unknown>;
    readonly checkFolder?: (folder: string) => Promise<unknown>;
  };
  readonly disk?: {
    readonly usage: () => Promise<{ readonly total: number; readonly free: number } | null>;
    readonly openStorageSettings: () => Promise<boolean>;
  };
  readonly updater?: {
    readonly check: () => Promise<UpdaterState>;
    readonly download: () => Promise<UpdaterState>;
    readonly install: () => Promise<void>;
    /** The state now, and each later one. */
    readonly onState: (listener: (state: UpdaterState) => void) => () => void;
  };
  /** Present when this window shows the workspace of another computer. */
  readonly remoteClient?: { readonly active?: boolean };
  readonly design?: object;
  readonly code?: { readonly hide?: () => Promise<unknown> };
  readonly getCapabilities?: () => Promise<unknown>;
  readonly onCapabilitiesChanged?: (changed: (report: unknown) => void) => () => void;
  /** Only on a desktop that an organisation manages. */
  readonly organization?: {
    readonly state: () => Promise<unknown>;
    readonly onState: (changed: (state: unknown) => void) => () => void;
  };
}

export interface UpdaterState {
  readonly status: "idle" | "checking" | "available" | "downloading" | "downloaded" | "installing" | "error";
  readonly version?: string;
  readonly percent?: number;
  readonly message?: string;
}
