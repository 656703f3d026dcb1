import type { Bot, ThreadFolder } from "@/lib/records/bot";
import type { ComputerAsk, ComputerControlState } from "@/lib/records/computer";
import type { Configuration } from "@/lib/records/config";
import type { EngineInstance } from "@/lib/records/engine-instance";
import type { Group } from "@/lib/records/group";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import type { ModelSelection } from "@/lib/records/model-selection";
import type { Routine, RoutineRun } from "@/lib/records/routine";
import type { RuntimeEvent } from "@/lib/records/runtime-event";
import type { QueuedMessage, QueuedMessages } from "@/lib/records/stream-frame";
import type { Webhook, WebhookAttempt, WebhookIngress } from "@/lib/records/webhook";
import type { ById, CloudRoomTarget, RoutinesFocus } from "./app-state";
import type { BotPatch, ThreadPatch } from "./settings/settings-patch";

/**
 * The payload of every store action, by action type. User actions update the state optimistically and then call the
 * backend; the other actions apply what the backend has reported. Callbacks are called once and never stored.
 */
interface ActionFields extends BotActions, ThreadActions, MessageActions, GroupActions, WorkActions, ViewActions {}

export type ActionType = keyof ActionFields;

/** The action for one type, or the union of actions for a union of types. */
export type ActionOf<Type extends ActionType> = {
  [Each in Type]: { readonly type: Each } & Readonly<ActionFields[Each]>;
}[Type];

export type AppAction = ActionOf<ActionType>;

interface WithOnError {
  /** Called with the error message after it was shown. */
  onError?: (reason: string, error: unknown) => void;
  /** Shows the error message instead of the store's notice; see `dispatchAndWait`. */
  showError?: (reason: string) => void;
}

interface WithOnSent {
  /** Called when the backend has accepted the message or answer. */
  onSent?: () => void;
}

interface BotActions {
  /** Replaces all bots and groups with the backend's list. */
  hydrate: {
    bots: readonly Bot[];
    groups: readonly Group[];
    sections: readonly string[];
    computerControl: ById<ComputerControlState>;
    botQueuedMessages?: QueuedMessages;
    /** The bot or group that was open when the app was last used. */
    resumeId?: string;
  };
  botAdded: { bot: Bot };
  /**
   * Updates a bot from a backend record. A record from the event stream (`isLive`) is fully current, including its
   * messages. A record from a response may be stale, so only the settings of the bot and its threads are taken from it.
   */
  botPatched: { bot: Bot; isLive?: boolean };
  deleteBot: { botId: string };
  botDeletionPending: { botId: string; on: boolean };
  markUnread: { botId: string };
  updateBot: { botId: string; patch: BotPatch };
  /** Applies to one thread, or to the bot if `threadId` is omitted. */
  setModel: {
    botId: string;
    threadId?: string;
    selection: ModelSelection;
    updateBotDefault?: boolean;
    resetApprovalToAsk?: boolean;
  };
  /** Creates a blank bot if `role` is omitted. */
  newBot: { role?: BotProfile; onCreated?: (bot: Bot) => void } & WithOnError;
  duplicateBot: { botId: string };
  botCreationPending: { on: boolean };
  /**
   * `id` is the id of a bot or a group. Set `openingThreadId` if the caller is about to open another thread of the bot, so
   * that the bot's current thread stays unread. The caller must dispatch `switchTaskSettled` afterwards.
   */
  select: { id: string; openingThreadId?: string };
}

export interface BotProfile {
  readonly name: string;
  readonly title: string;
  readonly description: string;
  readonly soul: string;
}

/** A "task" is a thread and a "project" a folder of threads, as in the `/api/` routes. */
interface ThreadActions {
  newTask: { botId: string; projectId?: string };
  /** Dispatched when the creation of a thread has succeeded or failed. */
  newTaskSettled: { botId: string };
  switchTask: { botId: string; threadId: string };
  /** Dispatched when the chosen thread is shown, or could not be loaded. */
  switchTaskSettled: { botId: string };
  /** `bot` is the bot's record with the newly opened thread as the current one, including that thread's messages. */
  taskSwitched: { bot: Bot };
  renameTask: { botId: string; threadId: string; title: string };
  deleteTask: { botId: string; threadId: string };
  updateTask: { botId: string; threadId: string; patch: ThreadPatch };
  /** Dispatched after the backend has marked a thread as read, because `botPatched` keeps the stored unread marks. */
  threadRead: { botId: string; threadId: string };
  threadActive: { threadId: string; activeLeafId: string };
  loadOlderMessages: { threadId: string };
  olderMessages: { threadId: string; generation: number; messages: readonly ChatMessage[]; hasMore: boolean };
  /** Shows the branch that contains this version of a message. */
  switchBranch: { botId: string; threadId?: string; messageId: string };
  createProject: WithOnError & {
    botId: string;
    name: string;
    emoji?: string;
    onCreated?: (folder: ThreadFolder) => void;
  };
  updateProject: WithOnError & {
    botId: string;
    projectId: string;
    patch: { readonly name?: string; readonly emoji?: string | null };
    onSaved?: () => void;
  };
  deleteProject: WithOnError & { botId: string; projectId: string; onDeleted?: () => void };
  markFolderRead: WithOnError & { botId: string; projectId: string; onSaved?: () => void };
  reorderProjects: WithOnError & { botId: string; projectIds: readonly string[]; onSaved?: () => void };
}

interface MessageActions {
  /** `sendId` links the optimistic message to the backend's message. It is generated if omitted. */
  send: WithOnError &
    WithOnSent & { botId: string; threadId?: string; text: string; sendId?: string; replyToId?: string };
  editMessage: WithOnError & WithOnSent & { botId: string; threadId?: string; messageId: string; text: string };
  interrupt: WithOnError & { botId: string; threadId?: string };
  messageAdded: { threadId: string; message: ChatMessage };
  messagePatched: { threadId: string; message: ChatMessage };
  /** Removes the optimistic message after the send was rejected or queued. */
  optimisticMessageRemoved: { sendId: string };
  /** Set `groupId` for a card in a group. */
  answerCard: WithOnSent & { botId: string; threadId?: string; messageId: string; answer: string; groupId?: string };
  dismissCard: { botId: string; threadId?: string; messageId: string; groupId?: string };
  /** Reopens a card whose answer could not be delivered. */
  cardReopened: { botId: string; messageId: string; groupId?: string };
  /** Responds to a permission request or a question. */
  decideRequest: WithOnError &
    WithOnSent & {
      threadId: string;
      requestId: string;
      behavior: "allow" | "deny" | "answer";
      message?: string;
      /** The answers to each question, if the request has several questions. `message` contains them as text. */
      answers?: readonly (readonly string[])[];
      reviewedSha256?: string;
      /** Also allows requests of the same kind for the rest of the session. */
      always?: boolean;
    };
  /** Reopens a request whose decision could not be delivered. */
  requestReopened: { requestId: string };
  pendingQueued: QueuedMessage & { threadId: string };
  consumePendingQueued: { threadId: string; queueId: string };
  cancelQueued: { botId: string; threadId?: string; queueId: string };
  steerQueued: WithOnError & { botId: string; threadId?: string; queueId: string; onSettled?: () => void };
  botQueues: { queues: QueuedMessages };
}

interface GroupActions {
  groupPatched: { group: Partial<Group> & Pick<Group, "id"> };
  groupDeleted: { groupId: string };
  createGroup: WithOnError & {
    memberIds: readonly string[];
    name?: string;
    section?: string;
    onCreated?: () => void;
  };
  /** If `bulletinBefore` is set, the backend rejects a new bulletin unless the saved one still equals it. */
  patchGroup: {
    groupId: string;
    patch: Partial<Group>;
    bulletinBefore?: string | undefined;
    onSaved?: () => void;
  } & WithOnError;
  deleteGroup: { groupId: string };
  sendGroup: WithOnError &
    WithOnSent & {
      groupId: string;
      threadId?: string;
      text: string;
      sendId?: string;
      replyToId?: string;
      mode?: TextMessage["channelMode"];
    };
  interruptGroup: WithOnError & { groupId: string; threadId?: string };
  newGroupTask: { groupId: string };
  switchGroupTask: { groupId: string; threadId: string };
  renameGroupTask: { groupId: string; threadId: string; title: string };
  deleteGroupTask: { groupId: string; threadId: string };
  cancelGroupQueued: { groupId: string; threadId: string; queueId: string };
  steerGroupQueued: WithOnError & { groupId: string; threadId: string; queueId: string; onSettled?: () => void };
}

/** Actions for routines, webhooks, engines, settings and computers. */
interface WorkActions {
  routinesHydrated: { routines: readonly Routine[]; runs: readonly RoutineRun[] };
  routinesLoadFailed: object;
  routinePatched: { routine: Routine };
  routineDeleted: { routineId: string };
  routineRunPatched: { run: RoutineRun };
  createRoutine: { input: Partial<Routine> };
  updateRoutine: { routineId: string; patch: Partial<Routine> };
  deleteRoutine: { routineId: string };
  cancelRoutineRun: { runId: string };
  markRoutineRunSeen: { runId: string };
  webhooksHydrated: {
    webhooks: readonly Webhook[];
    attempts: readonly WebhookAttempt[];
    ingress: WebhookIngress | null;
  };
  webhookPatched: { webhook: Webhook };
  webhookDeleted: { webhookId: string };
  webhookAttempted: { attempt: WebhookAttempt };

  instances: { instances: readonly EngineInstance[] };
  configStatus: { config: Configuration };
  sections: { sections: readonly string[] };
  modelVariantRuntime: { event: RuntimeEvent };

  screenFrame: { botId: string; threadId?: string; png: string; mime: string };
  provisioning: { botId: string; threadId?: string; on: boolean };
  computerAsk: { ask: ComputerAsk };
  computerAskDone: { id: string };
  computerControl: ComputerControlState & { botId: string };
}

/** Actions that show or hide parts of the app. A toggle action without `open` inverts the current value. */
interface ViewActions {
  showChat: object;
  /** Closes a bot's panels and the app's settings. */
  closePanels: object;
  coverChat: { on: boolean };
  showRoutines: RoutinesFocus;
  openCloudRoom: { target: CloudRoomTarget };
  showTeamMap: object;
  showDeployments: object;
  showToday: object;
  showResponsibilities: object;
  showMarketplace: object;
  toggleSettings: { botId?: string; open?: boolean; section?: string };
  togglePlugins: { open?: boolean; surface?: string };
  toggleNewBot: { open?: boolean };
  toggleComputer: { open?: boolean };
  toggleInspector: { open?: boolean };
  toggleAppSettings: { open?: boolean; section?: string };
  toggleShortcuts: { open?: boolean };
  toggleTour: { open?: boolean };
  toggleWelcome: { open?: boolean };
  revealThread: { threadId: string };
  focusMessage: { threadId: string; messageId: string; text?: string };
  focusMessageConsumed: { nonce: number };
  connected: { value: boolean };
  /** Shows an error notice and an alarmed expression on the selected bot's avatar. */
  error: { message: string };
  mascotMotionEnded: { nonce: number };
}
