import type { Bot, ThreadFolder } from "@/lib/records/bot";
import type { ComputerAsk, ComputerControlState } from "@/lib/records/computer";
import type { Configuration } from "@/lib/records/config";
import type { QueuedMessage, QueuedMessages } from "@/lib/records/frame";
import type { Group } from "@/lib/records/group";
import type { EngineInstance } from "@/lib/records/instance";
import type { ChatMessage, TextMessage } from "@/lib/records/message";
import type { ModelSelection } from "@/lib/records/model-selection";
import type { Routine, RoutineRun } from "@/lib/records/routine";
import type { RuntimeEvent } from "@/lib/records/runtime-event";
import type { Webhook, WebhookAttempt, WebhookIngress } from "@/lib/records/webhook";
import type { ById, CloudRoomTarget, Notice, RoutinesFocus } from "./app-state";
import type { BotPatch, ThreadPatch } from "./settings/settings-patch";

/**
 * Everything that can happen in the signed-in app, by the name of the action, with what it carries. A person's
 * actions change the state at once and are then asked of the backend; the others tell what the backend has said.
 * Functions are called back once, and never stored.
 */
export interface ActionFields
  extends BotActions,
    ThreadActions,
    MessageActions,
    GroupActions,
    WorkActions,
    ViewActions {}

export type ActionType = keyof ActionFields;

/** The action of one type, or of any of several. */
export type ActionOf<Type extends ActionType> = {
  [Each in Type]: { readonly type: Each } & Readonly<ActionFields[Each]>;
}[Type];

export type AppAction = ActionOf<ActionType>;

/** What can arrive for a thread that is not shown. */
export type ThreadEvent = ActionOf<"messageAdded" | "messagePatched" | "threadActive">;

interface Refusable {
  /** Gets the reason, after it has been shown. */
  onError?: (reason: string) => void;
}

interface Acceptable {
  /** The backend has taken the message over. */
  onSent?: () => void;
}

interface BotActions {
  /** The backend's whole list of bots and groups. */
  hydrate: {
    bots: readonly Bot[];
    groups: readonly Group[];
    sections: readonly string[];
    computerControl: ById<ComputerControlState>;
    botQueuedMessages?: QueuedMessages;
    /** What was open when the app was last used. */
    resumeId?: string;
  };
  botAdded: { bot: Bot };
  /**
   * A bot's record. One from the event stream is as new as all that the stream has told, its messages included; an
   * answer may have been overtaken, and settles only how the bot and its threads are set up.
   */
  botPatched: { bot: Bot; isLive?: boolean };
  deleteBot: { botId: string };
  botDeletionPending: { botId: string; on: boolean };
  markUnread: { botId: string };
  updateBot: { botId: string; patch: BotPatch };
  /** For one thread, or for the bot. */
  setModel: {
    botId: string;
    threadId?: string;
    selection: ModelSelection;
    updateBotDefault?: boolean;
    resetApprovalToAsk?: boolean;
  };
  /** Without a role, a blank bot. With `onError` its reason is not shown elsewhere. */
  newBot: { role?: BotProfile; onCreated?: (bot: Bot) => void; onError?: (reason: string) => void };
  duplicateBot: { botId: string };
  botCreationPending: { on: boolean };
  /** A bot or a group. */
  select: { id: string };
}

/** What a new bot is made from. */
export interface BotProfile {
  readonly name: string;
  readonly title: string;
  readonly description: string;
  readonly soul: string;
}

interface ThreadActions {
  newTask: { botId: string; projectId?: string };
  /** The new thread is there, or was refused. */
  newTaskSettled: { botId: string };
  switchTask: { botId: string; threadId: string };
  /** The bot with another of its threads, and the messages of that. */
  taskSwitched: { bot: Bot };
  renameTask: { botId: string; threadId: string; title: string };
  deleteTask: { botId: string; threadId: string };
  updateTask: { botId: string; threadId: string; patch: ThreadPatch };
  threadActive: { threadId: string; activeLeafId: string };
  loadOlderMessages: { threadId: string };
  olderMessages: { threadId: string; generation: number; messages: readonly ChatMessage[]; hasMore: boolean };
  /** Shows the version of a message, and what followed it. */
  switchBranch: { botId: string; threadId?: string; messageId: string };
  createProject: Refusable & {
    botId: string;
    name: string;
    emoji?: string;
    onCreated?: (folder: ThreadFolder) => void;
  };
  updateProject: Refusable & {
    botId: string;
    projectId: string;
    patch: { readonly name?: string; readonly emoji?: string | null };
    onSaved?: () => void;
  };
  deleteProject: Refusable & { botId: string; projectId: string; onDeleted?: () => void };
  reorderProjects: Refusable & { botId: string; projectIds: readonly string[]; onSaved?: () => void };
}

interface MessageActions {
  /** `sendId` ties the copy that is shown at once to the backend's; without one, it gets one. */
  send: Refusable &
    Acceptable & { botId: string; threadId?: string; text: string; sendId?: string; replyToId?: string };
  editMessage: Refusable & Acceptable & { botId: string; threadId?: string; messageId: string; text: string };
  interrupt: Refusable & { botId: string; threadId?: string };
  messageAdded: { threadId: string; message: ChatMessage };
  messagePatched: { threadId: string; message: ChatMessage };
  /** The copy of a message that was refused or has to wait. */
  optimisticMessageRemoved: { sendId: string };
  /** `groupId` for a card in a group. */
  answerCard: { botId: string; threadId?: string; messageId: string; answer: string; groupId?: string };
  dismissCard: { botId: string; threadId?: string; messageId: string; groupId?: string };
  /** An answer did not reach the bot. */
  cardReopened: { botId: string; messageId: string; groupId?: string };
  /** Answers a request for permission, or a question. */
  decideRequest: Refusable & {
    threadId: string;
    requestId: string;
    behavior: "allow" | "deny" | "answer";
    message?: string;
    reviewedSha256?: string;
    /** Allows the same for the rest of the session. */
    always?: boolean;
  };
  /** What was decided about a request did not reach the bot. */
  requestReopened: { requestId: string };
  pendingQueued: QueuedMessage & { threadId: string };
  consumePendingQueued: { threadId: string; queueId: string };
  cancelQueued: { botId: string; threadId?: string; queueId: string };
  steerQueued: Refusable & { botId: string; threadId?: string; queueId: string; onSettled?: () => void };
  botQueues: { queues: QueuedMessages };
}

interface GroupActions {
  groupPatched: { group: Partial<Group> & Pick<Group, "id"> };
  groupDeleted: { groupId: string };
  createGroup: { memberIds: readonly string[]; name?: string; section?: string };
  patchGroup: { groupId: string; patch: Partial<Group> };
  deleteGroup: { groupId: string };
  sendGroup: Refusable &
    Acceptable & {
      groupId: string;
      threadId?: string;
      text: string;
      sendId?: string;
      replyToId?: string;
      mode?: TextMessage["channelMode"];
    };
  interruptGroup: Refusable & { groupId: string; threadId?: string };
  newGroupTask: { groupId: string };
  switchGroupTask: { groupId: string; threadId: string };
  renameGroupTask: { groupId: string; threadId: string; title: string };
  deleteGroupTask: { groupId: string; threadId: string };
  cancelGroupQueued: { groupId: string; threadId: string; queueId: string };
  steerGroupQueued: Refusable & { groupId: string; threadId: string; queueId: string; onSettled?: () => void };
}

/** Routines, webhooks, engines, settings and computers. */
interface WorkActions {
  routinesHydrated: { routines: readonly Routine[]; runs: readonly RoutineRun[] };
  routinesLoadFailed: object;
  routinePatched: { routine: Routine };
  routineDeleted: { routineId: string };
  routineRunPatched: { run: RoutineRun };
  createRoutine: { input: Partial<Routine> };
  updateRoutine: { routineId: string; patch: Partial<Routine> };
  deleteRoutine: { routineId: string };
  /** With `onError` its reason is not shown elsewhere. */
  runRoutine: {
    routineId: string;
    onStarted?: (run: RoutineRun) => void;
    onError?: (reason: string) => void;
    onSettled?: () => void;
  };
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

/** A toggle without `open` turns over what stands now. */
interface ViewActions {
  showChat: object;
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
  focusMessage: { threadId: string; messageId: string };
  focusMessageConsumed: { nonce: number };
  connected: { value: boolean };
  /** Goes by itself after a while. */
  error: { message: string | null };
  /** Goes by itself after a while. */
  notice: { notice: Notice | null };
  mascotMotionEnded: { nonce: number };
}
