import type { Bot } from "@/lib/records/bot";
import type { ComputerAsk, ComputerControlState } from "@/lib/records/computer";
import type { Configuration } from "@/lib/records/config";
import type { QueuedMessages } from "@/lib/records/frame";
import type { Group } from "@/lib/records/group";
import type { EngineInstance, ModelVariant } from "@/lib/records/instance";
import type { Routine, RoutineRun } from "@/lib/records/routine";
import type { Activity, Task } from "@/lib/records/task";
import type { Webhook, WebhookAttempt, WebhookIngress } from "@/lib/records/webhook";
import type { ThreadEvent } from "./actions";

/** Everything that the screens of the signed-in app show. Only `appReducer` makes a new one. */
export interface AppState {
  /** In the backend's order, new bots first. */
  readonly bots: readonly StoredBot[];
  readonly groups: readonly Group[];
  /** The names of the teams in the sidebar. */
  readonly sections: readonly string[];
  readonly instances: readonly EngineInstance[];
  readonly config: Configuration | null;
  /** The chosen bot or group; empty while nothing is chosen. */
  readonly selectedId: string;
  readonly activeView: ActiveView;
  /** In a narrow window the list stands in the place of the chat: what arrives there is not seen. */
  readonly isChatCovered: boolean;
  /** The room that the view "room" shows. */
  readonly cloudRoom: CloudRoomTarget | null;

  readonly routines: readonly Routine[];
  /** The latest first. */
  readonly routineRuns: readonly RoutineRun[];
  readonly routinesLoadState: "loading" | "ready" | "error";
  readonly routinesFocus: RoutinesFocus & { readonly nonce: number };
  readonly webhooks: readonly Webhook[];
  /** In the order of their arrival. */
  readonly webhookAttempts: readonly WebhookAttempt[];
  readonly webhookIngress: WebhookIngress | null;

  readonly settingsOpen: boolean;
  readonly botSettingsSection: string;
  /** The bot's settings open with the section that was asked for unfolded. */
  readonly botSettingsExpandAccordion: boolean;
  readonly pluginsOpen: boolean;
  readonly pluginsSurface: string;
  readonly newBotOpen: boolean;
  readonly computerOpen: boolean;
  readonly inspectorOpen: boolean;
  readonly appSettingsOpen: boolean;
  readonly appSettingsSection: string;
  readonly shortcutsOpen: boolean;
  readonly welcomeOpen: boolean;
  readonly tourOpen: boolean;

  readonly botCreationPending: boolean;
  /** By bot id. */
  readonly deletingBots: Marks;
  /** The last picture of each bot's screen, by bot id. */
  readonly screens: ById<{ readonly png: string; readonly mime: string; readonly threadId?: string }>;
  /** Whether a computer is starting, by thread id or bot id. */
  readonly provisioning: ById<boolean>;
  readonly computerAsks: readonly ComputerAsk[];
  /** By bot id. */
  readonly computerControl: ById<ComputerControlState>;

  /** A message that its screen is to scroll to, once for each nonce. */
  readonly focusMessage: MessageFocus | null;
  /** A thread that the sidebar is to scroll to, once for each nonce. */
  readonly revealThread: { readonly threadId: string; readonly nonce: number } | null;
  /** The thread on screen, while the person has marked it as unread and has neither written nor chosen anything since. */
  readonly markedUnreadId: string | null;
  readonly mascotMotion: { readonly botId: string; readonly nonce: number; readonly kind: MascotMotion } | null;

  /** The page's event stream is open. */
  readonly connected: boolean;
  /** The bots have been loaded. */
  readonly hydrated: boolean;
  readonly error: string | null;
  readonly notice: Notice | null;

  /** What the person has decided, by request id; kept until the bot could not be told. */
  readonly decidedRequests: ById<"allow" | "deny" | "answer">;

  readonly pendingQueued: QueuedMessages;
  /** Queue ids that have become messages or were taken back, the oldest first. */
  readonly consumedQueueIds: readonly string[];
  /** By thread id. */
  readonly modelVariantSessions: ById<ModelVariantSession>;
  /** What arrived for threads that are not shown, by thread id. It follows when the thread is opened. */
  readonly backgroundThreadEvents: ById<readonly ThreadEvent[]>;
  /** Threads that an older page is being loaded for, by id. */
  readonly loadingOlder: Marks;
  /** Rises when a thread's messages are replaced, by thread id: an older page for an earlier number is dropped. */
  readonly transcriptGeneration: ById<number>;
}

export type ById<Value> = Readonly<Record<string, Value>>;
export type Marks = ById<true>;

export interface StoredBot extends Bot {
  /** What the backend last said of its work, while it reads as working because of a message that is on its way. */
  readonly toldActivity?: Activity;
  /**
   * The bot as it was when the person asked for a new thread, while that is being made. Until then the new one stands
   * on screen without an id.
   */
  readonly beforeNewThread?: StoredBot;
  /** What the person has chosen for the thread that is being made. It is saved once that is there. */
  readonly newThreadSettings?: Partial<Task>;
}

export type ActiveView =
  "chat" | "routines" | "room" | "team-map" | "deployments" | "today" | "responsibilities" | "marketplace";

export interface CloudRoomTarget {
  readonly projectId: string;
  readonly roomId: string;
  /** Null for the room itself. */
  readonly thread: string | null;
}

/** What the routines view is asked to show. */
export interface RoutinesFocus {
  readonly section?: string;
  readonly view?: string;
  readonly botId?: string;
  readonly routineId?: string;
}

export interface MessageFocus {
  readonly threadId: string;
  readonly messageId: string;
  readonly nonce: number;
  readonly consumed: boolean;
}

export interface Notice {
  readonly kind: "thread-gone";
  /** The bot that is shown instead. */
  readonly botName: string | null;
}

/** The variants of a model that its engine reported in a thread's last turn. */
export interface ModelVariantSession {
  readonly instanceId: string;
  readonly model: string;
  readonly turnId: string;
  /** ISO time. */
  readonly startedAt: string;
  readonly acceptingUpdates: boolean;
  readonly variants?: readonly ModelVariant[];
}

/** What a bot's face does once. */
export type MascotMotion =
  | "switch"
  | "arrive"
  | "working"
  | "thinking"
  | "blink"
  | "success"
  | "failure"
  | "celebrate"
  | "surprise"
  | "alert"
  | "customize"
  | "launch";

/** Whether a thread is one of a bot or group. */
export function holdsThread(owner: Pick<Bot | Group, "threadId" | "tasks">, threadId: string): boolean {
  return owner.threadId === threadId || owner.tasks.some((task) => task.threadId === threadId);
}

/** Whether the bot shows a thread that is still being made. */
export function awaitsNewThread({ threadId, beforeNewThread }: StoredBot): boolean {
  return threadId === "" && beforeNewThread !== undefined;
}

/** The thread of a bot or group that the person has on screen. */
export function openThreadId({ activeView, isChatCovered, selectedId, bots, groups }: AppState): string | null {
  if (activeView !== "chat" || isChatCovered) return null;
  return [...bots, ...groups].find(({ id }) => id === selectedId)?.threadId || null;
}

export const INITIAL_APP_STATE: AppState = {
  bots: [],
  groups: [],
  sections: [],
  instances: [],
  config: null,
  selectedId: "",
  activeView: "chat",
  isChatCovered: false,
  cloudRoom: null,
  routines: [],
  routineRuns: [],
  routinesLoadState: "loading",
  routinesFocus: { nonce: 0 },
  webhooks: [],
  webhookAttempts: [],
  webhookIngress: null,
  settingsOpen: false,
  botSettingsSection: "overview",
  botSettingsExpandAccordion: false,
  pluginsOpen: false,
  pluginsSurface: "apps",
  newBotOpen: false,
  computerOpen: false,
  inspectorOpen: false,
  appSettingsOpen: false,
  appSettingsSection: "general",
  shortcutsOpen: false,
  welcomeOpen: false,
  tourOpen: false,
  botCreationPending: false,
  deletingBots: {},
  screens: {},
  provisioning: {},
  computerAsks: [],
  computerControl: {},
  focusMessage: null,
  revealThread: null,
  markedUnreadId: null,
  mascotMotion: null,
  connected: false,
  hydrated: false,
  error: null,
  notice: null,
  decidedRequests: {},
  pendingQueued: {},
  consumedQueueIds: [],
  modelVariantSessions: {},
  backgroundThreadEvents: {},
  loadingOlder: {},
  transcriptGeneration: {},
};
