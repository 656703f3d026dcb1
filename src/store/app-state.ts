import type { Bot } from "@/lib/records/bot";
import type { ComputerAsk, ComputerControlState } from "@/lib/records/computer";
import type { Configuration } from "@/lib/records/config";
import type { EngineInstance, ReportedVariants } from "@/lib/records/engine-instance";
import type { Group } from "@/lib/records/group";
import type { ChatMessage } from "@/lib/records/message";
import type { Routine, RoutineRun } from "@/lib/records/routine";
import type { QueuedMessages } from "@/lib/records/stream-frame";
import type { Activity, Task } from "@/lib/records/task";
import type { Webhook, WebhookAttempt, WebhookIngress } from "@/lib/records/webhook";

/** The state of the signed-in app. Only `appReducer` produces new versions of it. */
export interface AppState {
  /** All bots in the backend's order, new ones first. */
  readonly bots: readonly StoredBot[];
  readonly groups: readonly Group[];
  /** The names of the teams in the sidebar. */
  readonly sections: readonly string[];
  readonly instances: readonly EngineInstance[];
  readonly config: Configuration | null;
  /** The selected bot or group; empty when nothing is selected. */
  readonly selectedId: string;
  readonly activeView: ActiveView;
  /**
   * Whether another screen covers the chat, such as code mode or the phone's home screen. New messages then stay
   * unread.
   */
  readonly isChatCovered: boolean;
  /** The room to show when `activeView` is "room". */
  readonly cloudRoom: CloudRoomTarget | null;
  /** Incremented whenever a conversation opens, also if the user selects the one that is already open. */
  readonly conversationOpenings: number;
  /**
   * Whether the open conversation replaces one that is gone, without the user having chosen it. The message box then
   * waits for a click, because the user may still be typing to the previous conversation.
   */
  readonly isReplacement: boolean;

  readonly routines: readonly Routine[];
  /** The latest runs of all routines, newest first. */
  readonly routineRuns: readonly RoutineRun[];
  readonly routinesLoadState: "loading" | "ready" | "error";
  readonly routinesFocus: RoutinesFocus & { readonly nonce: number };
  readonly webhooks: readonly Webhook[];
  /** The latest webhook calls, oldest first. */
  readonly webhookAttempts: readonly WebhookAttempt[];
  readonly webhookIngress: WebhookIngress | null;

  readonly settingsOpen: boolean;
  readonly botSettingsSection: string;
  /** Whether the bot settings open with `botSettingsSection` expanded. */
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
  /** Marks the bots that are being deleted, by bot id. */
  readonly deletingBots: Marks;
  /** Marks the bots that were deleted, by bot id. A late response to an earlier request must not add them again. */
  readonly deletedBots: Marks;
  /** Marks the threads and group chats that the user has deleted in this window, by id. */
  readonly deletedHere: Marks;
  /** The latest screenshot of each bot's computer, by bot id. */
  readonly screens: ById<{ readonly png: string; readonly mime: string; readonly threadId?: string }>;
  /** Whether a computer is starting, by thread id or bot id. */
  readonly provisioning: ById<boolean>;
  readonly computerAsks: readonly ComputerAsk[];
  /** Who controls each bot's computer, by bot id. */
  readonly computerControl: ById<ComputerControlState>;

  /**
   * A message that the transcript should scroll to. `nonce` changes with each request, so the same message can be
   * requested again.
   */
  readonly focusMessage: MessageFocus | null;
  /**
   * A thread that the sidebar should scroll to. `nonce` changes with each request, so the same thread can be requested
   * again.
   */
  readonly revealThread: { readonly threadId: string; readonly nonce: number } | null;
  /**
   * The id of the open thread if the user has marked it as unread. The thread stays unread until the user sends a
   * message or selects a conversation.
   */
  readonly markedUnreadId: string | null;
  readonly mascotMotion: { readonly botId: string; readonly nonce: number; readonly kind: MascotMotion } | null;

  /** Whether the page's event stream is open. */
  readonly connected: boolean;
  /** Whether the bots have been loaded. */
  readonly hydrated: boolean;

  /** The user's decisions, by request id. An entry is removed if its delivery fails. */
  readonly decidedRequests: ById<"allow" | "deny" | "answer">;

  readonly pendingQueued: QueuedMessages;
  /** Queue ids that have become messages or were cancelled, oldest first. */
  readonly consumedQueueIds: readonly string[];
  /** The model variants that engines have reported, by thread id. */
  readonly modelVariantSessions: ById<ModelVariantSession>;
  /** Buffered events of threads that are not shown, by thread id. They are replayed when the thread opens. */
  readonly backgroundThreadEvents: ById<readonly ThreadEvent[]>;
  /** The threads that are loading a page of older messages, by thread id. */
  readonly loadingOlder: Marks;
  /**
   * A counter for each thread, by thread id. It is incremented when the thread's messages are replaced, so that stale
   * pages of older messages are dropped.
   */
  readonly transcriptGeneration: ById<number>;
}

/** The actions that can arrive for a thread that is not shown. */
export type ThreadEvent =
  | { readonly type: "messageAdded"; readonly threadId: string; readonly message: ChatMessage }
  | { readonly type: "messagePatched"; readonly threadId: string; readonly message: ChatMessage }
  | { readonly type: "threadActive"; readonly threadId: string; readonly activeLeafId: string };

export type ById<Value> = Readonly<Record<string, Value>>;
type Marks = ById<true>;

export interface StoredBot extends Bot {
  /** The activity that the backend last reported. Only set while an optimistic message makes the bot appear busy. */
  readonly serverActivity?: Activity;
  /**
   * The bot as it was before the user requested a new thread. Only set while that thread is being created, during which
   * it is shown with an empty id.
   */
  readonly beforeNewThread?: StoredBot;
  /** The id of the thread that the user has selected, while it loads. The bot shows its previous thread until then. */
  readonly openingThreadId?: string | undefined;
  /** Settings that the user chose for the thread being created. They are saved once it exists. */
  readonly newThreadSettings?: Partial<Task>;
}

export type ActiveView =
  "chat" | "routines" | "room" | "team-map" | "deployments" | "today" | "responsibilities" | "marketplace";

export interface CloudRoomTarget {
  readonly projectId: string;
  readonly roomId: string;
  /** The number of the message whose replies are open; null for the room's main conversation. */
  readonly thread: number | null;
}

/** The routine or run that the routines view should show when it opens. */
export interface RoutinesFocus {
  readonly section?: string;
  readonly view?: string;
  readonly botId?: string;
  readonly routineId?: string;
}

interface MessageFocus {
  readonly threadId: string;
  readonly messageId: string;
  /** The text within the message to scroll to and highlight. */
  readonly text?: string;
  readonly nonce: number;
  readonly consumed: boolean;
}

/** The model variants that the engine reported during a thread's last turn. */
export interface ModelVariantSession {
  readonly instanceId: string;
  readonly model: string;
  readonly turnId: string;
  /** The turn's start as an ISO 8601 time. */
  readonly startedAt: string;
  readonly acceptingUpdates: boolean;
  readonly variants?: ReportedVariants;
}

/** A one-off animation of a bot's avatar. */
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

/** Whether the thread belongs to this bot or group. */
export function ownsThread(owner: Pick<Bot | Group, "threadId" | "tasks">, threadId: string): boolean {
  return owner.threadId === threadId || owner.tasks.some((task) => task.threadId === threadId);
}

/** Whether the bot shows a thread that is still being created. */
export function awaitsNewThread({ threadId, beforeNewThread }: StoredBot): boolean {
  return threadId === "" && beforeNewThread !== undefined;
}

/** The bot whose chat and panels are shown; undefined while a group is selected. */
export function selectedBot({ bots, groups, selectedId }: AppState): StoredBot | undefined {
  if (groups.some(({ id }) => id === selectedId)) return undefined;
  return bots.find(({ id }) => id === selectedId) ?? bots[0];
}

/**
 * The id of the thread that is visible to the user, if any. Null while the user switches to another thread of a bot and
 * that thread is still loading.
 */
export function openThreadId({ activeView, isChatCovered, selectedId, bots, groups }: AppState): string | null {
  if (activeView !== "chat" || isChatCovered) return null;
  const bot = bots.find(({ id }) => id === selectedId);
  if (bot?.openingThreadId) return null;
  return (bot ?? groups.find(({ id }) => id === selectedId))?.threadId || null;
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
  conversationOpenings: 0,
  isReplacement: false,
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
  deletedBots: {},
  deletedHere: {},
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
  decidedRequests: {},
  pendingQueued: {},
  consumedQueueIds: [],
  modelVariantSessions: {},
  backgroundThreadEvents: {},
  loadingOlder: {},
  transcriptGeneration: {},
};
