import { z } from "zod";

/**
 * The messages between the shell's supervisor and the This PC worker, its child process. At every start the supervisor
 * sends `zoravar`, `defaults`, `threads`, `fast` and `start`, in this order, then `halt` if the computer is stopped.
 */

/**
 * The environment variable that marks the worker and every process that it starts, directly or not. The supervisor sets
 * it to a text without spaces and slashes that is unique to the app's data folder.
 */
export const TASK_VARIABLE = "ORVANE_PC_TASK";

const APP_ROLES = ["browser", "editor", "terminal"] as const;

export type AppRole = (typeof APP_ROLES)[number];

/** The user's default app for each role, as the id of one of the options; null if no suitable app is installed. */
export type DefaultApps = Readonly<Record<AppRole, string | null>> & {
  readonly options: Readonly<Record<AppRole, readonly { readonly id: string; readonly name: string }[]>>;
};

export type ToWorker =
  /** Whether bots may use the screen, the mouse and the keyboard. */
  | { readonly type: "zoravar"; readonly enabled: boolean }
  | { readonly type: "defaults"; readonly defaults: DefaultApps }
  /** Replaces the folders of all threads. A thread may use only folders that are also approved. */
  | { readonly type: "threads"; readonly folders: Readonly<Record<string, readonly string[]>> }
  /**
   * The settings of fast mode. `key` is null if fast mode is off or the user has not entered a key. The key may only be
   * sent to the model router at `apiUrl`.
   */
  | { readonly type: "fast"; readonly key: string | null; readonly enabled: boolean; readonly apiUrl: string }
  | ({ readonly type: "start" } & WorkerStart)
  /** Replaces the approved folders. */
  | { readonly type: "folders"; readonly folders: readonly string[] }
  /**
   * Stops one thread, or without `thread` all work on the computer. A sign-out also closes the bots' browsers, where the
   * user is signed in to websites.
   */
  | { readonly type: "halt"; readonly reason: string; readonly thread?: string; readonly isSignOut?: boolean }
  | { readonly type: "resume" }
  /** Reports a new message from the user, which allows a stopped thread to work again. */
  | { readonly type: "run"; readonly threadId: string; readonly runId: string }
  | { readonly type: "threadGone"; readonly threadId: string }
  /** The response to `deliver`: the picture's path on the thread's cloud computer, or an error. */
  | { readonly type: "delivered"; readonly requestId: string; readonly path?: string; readonly error?: string }
  /** The response to `user-tab-request`. */
  | { readonly type: "userTabDecision"; readonly requestId: string; readonly isAllowed: boolean }
  | { readonly type: "announce" }
  | { readonly type: "reconnect" }
  | { readonly type: "signInOpen"; readonly url?: string }
  | { readonly type: "signInClear" }
  | { readonly type: "signInSites" }
  | {
      readonly type: "fastSelfTest";
      readonly id: string;
      readonly goal: string;
      readonly url?: string;
      readonly values?: Readonly<Record<string, unknown>>;
    }
  | { readonly type: "shutdown" };

export interface WorkerStart {
  readonly tunnelId: string;
  readonly token: string;
  /** The URL of the platform's tunnel service. */
  readonly apiUrl: string;
  /** The URL of the platform's web site, which bots must not operate in the user's own browser. */
  readonly webUrl?: string | undefined;
  /** The folders that the user has approved. */
  readonly folders: readonly string[];
  /** The app's data folder. */
  readonly profileRoot: string;
  /** The folder in `profileRoot` with the bots' browser profiles, which hold this user's website sign-ins. */
  readonly browserRoot: string;
  /** A folder with browsers that are included with the app; null if there are none. */
  readonly bundledBrowsers: string | null;
  /** A folder that may contain the desktop driver for macOS. Without it, the worker compiles the driver. */
  readonly driverDir: string | null;
  readonly ledgerFile: string;
  /** The id of the process that owns the app's windows, which bots must not operate. */
  readonly appProcess?: number | undefined;
}

/** An optional text. An invalid value is treated as missing, so that the rest of its message is still accepted. */
const text = z.string().optional().catch(undefined);
const number = z.number().catch(0);

const action = z.looseObject({
  type: z.literal("action"),
  id: z.string(),
  /**
   * "started" at the beginning, then how the action ended. "waiting" if its thread or the whole computer is stopped,
   * until the user's next message begins a run.
   */
  phase: z.string(),
  /** The name of the tool. Tools that use the screen, the mouse or the keyboard start with "zoravar." */
  method: z.string().catch(""),
  /** The file, command or URL that the action uses. */
  target: text,
  error: text,
  /** The text that the page shows next to the thread while the action runs. */
  label: text,
  thread: text,
});

export type WorkerAction = z.infer<typeof action>;

export const fromWorker = z.discriminatedUnion("type", [
  z.object({
    type: z.literal("status"),
    /**
     * The state of the tunnel. "rejected" means that the pairing is no longer valid, and "replaced" that another
     * instance of the app has taken over the connection.
     */
    state: z.enum(["connecting", "connected", "offline", "rejected", "replaced"]),
    detail: text,
  }),
  /** Confirms a stop or, with scope "device" and `halted` false, that the computer was resumed. */
  z.object({
    type: z.literal("halted"),
    scope: z.enum(["device", "thread"]),
    halted: z.boolean().catch(true),
    thread: text,
    /** The ids of processes that are still running. */
    survivors: z.array(z.number()).catch([]),
    /** The ids of processes that were ended. */
    killed: z.array(z.number()).catch([]),
    /** Whether all keys and mouse buttons are known to be released. */
    releasedInputs: z.boolean().catch(true),
  }),
  action,
  /** The window in which a bot is working, in physical screen pixels. */
  z.object({
    type: z.literal("focus"),
    rect: z.object({ x: z.number(), y: z.number(), w: z.number(), h: z.number() }).nullable().catch(null),
  }),
  /**
   * The position of a bot's latest mouse action, in physical screen pixels. `kind` is "click", "double_click",
   * "right_click" or another action.
   */
  z.object({ type: z.literal("pointer"), x: z.number(), y: z.number(), kind: z.string().catch("") }),
  /** The macOS permissions of the desktop driver. */
  z.object({ type: z.literal("permissions"), screenRecording: z.boolean(), accessibility: z.boolean() }),
  /**
   * A screenshot for the agent. The page uploads it to the thread's cloud computer, and `delivered` is the response.
   */
  z.object({
    type: z.literal("deliver"),
    requestId: z.string(),
    /** The image data, in base64. */
    image: z.string(),
    mime: z.string(),
    width: z.number(),
    height: z.number(),
    thread: z.string(),
  }),
  /** A permission request from the platform to the user, forwarded unchanged. */
  z.object({ type: z.literal("permission-request"), request: z.looseObject({ requestId: z.string() }) }),
  /** Whether the extension in the user's own browser is connected. */
  z.object({ type: z.literal("chrome"), connected: z.boolean().catch(false), version: text }),
  /** Asks the user whether a thread may use their own browser, starting with the page or tab that `place` describes. */
  z.object({ type: z.literal("user-tab-request"), requestId: z.string(), place: z.string() }),
  /** The sites where the bots' browser is signed in, and whether its sign-in window is open. */
  z.object({
    type: z.literal("sign-in-sites"),
    sites: z.array(z.unknown()).catch([]),
    open: z.boolean().catch(false),
    error: text,
  }),
  /** The usage of one fast run. `cost` is in US dollars. */
  z.object({
    type: z.literal("fast-usage"),
    status: z.string().catch(""),
    steps: number,
    decisions: number,
    cost: number,
    seconds: number,
  }),
  z.looseObject({ type: z.literal("fast-selftest"), id: z.string() }),
  z.object({ type: z.literal("log"), line: z.string() }),
]);

export type FromWorker = z.infer<typeof fromWorker>;
