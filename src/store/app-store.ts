import { reasonOf } from "@shared/errors/reason";
import { showError as showErrorNotice } from "@/lib/notices/notices";
import type { Bot } from "@/lib/records/bot";
import type { EngineInstance } from "@/lib/records/engine-instance";
import type { RoutineRun } from "@/lib/records/routine";
import { withActionDefaults } from "./action-defaults";
import { actionTitle } from "./action-title";
import type { AppAction } from "./actions";
import { type AppState, INITIAL_APP_STATE } from "./app-state";
import { startBackgroundTasks } from "./background-tasks";
import type { StoreAccess } from "./effects/effect";
import { runEffect } from "./effects/effects";
import { createNewThreads } from "./effects/new-threads";
import { request } from "./effects/request";
import { createRequestOrder } from "./effects/request-order";
import { runRoutine } from "./effects/routines";
import { type StoreSync, startStoreSync } from "./feed/feed";
import { createFrameBatchedValue } from "./frame-batched-value";
import { appReducer } from "./reducer/reducer";
import { createBotSettingsWriter } from "./settings/bot-settings-writer";
import { createThreadSettingsQueue } from "./settings/thread-settings-queue";
import { revealThread, selectThread, type ThreadReference } from "./thread-navigation";

/** The central store of the signed-in app. Components access it through the hooks in `hooks.ts`. */
export interface AppStore {
  dispatch(action: AppAction): void;
  /** Saves a bot's pending settings now. Returns the saved bot, or null if nothing was pending. */
  flushBotPatches(botId: string): Promise<Bot | null>;
  /**
   * Waits until a bot's pending settings are saved, without bypassing the debounce. If the backend rejects them, the
   * returned bot has the previous values.
   */
  botPatchesSettled(botId: string): Promise<Bot | null>;
  /** Reloads the engines, retrying in the background until it succeeds. Never rejects; resolves after the first try. */
  refreshInstances(): Promise<void>;
  /** Like `refreshInstances`, for a button: rejects if the first try fails. */
  checkInstances(): Promise<void>;
  /** Reloads routines and webhooks, retrying until it succeeds. `routinesLoadState` shows a failure. */
  refreshRoutines(): void;
  /** Starts a run of a routine now. The caller must handle a rejection. */
  runRoutine(routineId: string): Promise<RoutineRun>;
  /** Makes an engine reload its model list. The caller must handle a rejection. */
  refreshModels(instanceId: string): Promise<void>;
  /** The id of the bot's open thread. If that is empty, the thread is created first. */
  ensureThread(botId: string): Promise<string>;
  /** Opens a thread in whichever bot or group owns it. */
  selectThread(reference: ThreadReference): void;
  /** Like `selectThread`, and scrolls the sidebar to it. If the thread is gone, shows a notice and returns false. */
  revealThread(reference: ThreadReference): boolean;

  /** The state to render. Backend updates appear in it with the next animation frame. */
  state(): AppState;
  subscribe(listener: () => void): () => void;

  /** Loads the initial data and follows the event stream. Returns the function that stops it. */
  start(): () => void;
}

/** Actions that are not optimistic: their effects apply them after the backend has confirmed. */
const NON_OPTIMISTIC_ACTIONS: ReadonlySet<AppAction["type"]> = new Set([
  "deleteBot",
  "cancelQueued",
  "cancelGroupQueued",
]);

export function createAppStore(): AppStore {
  const state = createFrameBatchedValue<AppState>(INITIAL_APP_STATE);
  const order = createRequestOrder();
  const reportedErrors = new WeakSet<object>();
  const onSaved = (bot: Bot) => applyAction({ type: "botPatched", bot });
  const onError = (error: unknown) => showError(reasonOf(error));
  const threadSettings = createThreadSettingsQueue({ onSaved, onError });
  const botSettings = createBotSettingsWriter({
    onSaved,
    onError,
    onReverted: (botId, patch) => applyAction({ type: "updateBot", botId, patch }),
  });
  const access: StoreAccess = {
    ...order,
    ...createNewThreads(),
    botSettings,
    threadSettings,
    state: state.current,
    applyAction,
    dispatch,
    showError,
  };

  function dispatch(given: AppAction): void {
    const before = access.state();
    const action = withActionDefaults(given, before);
    if (!NON_OPTIMISTIC_ACTIONS.has(action.type)) reduceAction(action, true);
    runEffect(action, access, before).catch((error: unknown) => {
      const reason = reasonOf(error);
      if ("showError" in action && action.showError) action.showError(reason);
      else if (isFirstReport(error)) showError(reason, actionTitle(action, access.state()));
      if ("onError" in action) action.onError?.(reason, error);
    });
  }

  function applyAction(action: AppAction): void {
    reduceAction(action, false);
  }

  function reduceAction(action: AppAction, isImmediate: boolean): void {
    state.change(appReducer(state.current(), withUnconfirmed(action)), isImmediate);
  }

  /** Overlays unsaved changes on backend records, so that a record does not revert the user's newer edits. */
  function withUnconfirmed(action: AppAction): AppAction {
    const withPendingChanges = (bot: Bot): Bot =>
      threadSettings.withPendingSettings({ ...bot, ...botSettings.unconfirmedChanges(bot.id) });
    if (action.type === "hydrate") return { ...action, bots: action.bots.map(withPendingChanges) };
    if (action.type === "botPatched" || action.type === "taskSwitched")
      return { ...action, bot: withPendingChanges(action.bot) };
    return action;
  }

  /**
   * Whether this error was not shown yet: actions that wait for the same new thread all fail with the same error
   * object.
   */
  function isFirstReport(error: unknown): boolean {
    if (!(error instanceof Error)) return true;
    const isFirst = !reportedErrors.has(error);
    reportedErrors.add(error);
    return isFirst;
  }

  function showError(reason: string, title?: string): void {
    applyAction({ type: "error", message: reason });
    showErrorNotice(reason, { title });
  }

  let sync: StoreSync | undefined;

  return {
    dispatch,
    flushBotPatches: botSettings.flush,
    botPatchesSettled: botSettings.waitForSavedBot,
    async refreshInstances() {
      await sync?.refreshInstances();
    },
    async checkInstances() {
      const error = await sync?.refreshInstances();
      if (error !== undefined) throw error;
    },
    refreshRoutines: () => sync?.refreshRoutines(),
    runRoutine: (routineId) => runRoutine(access, routineId),
    async refreshModels(instanceId) {
      const { instances } = await request<{ readonly instances: readonly EngineInstance[] }>("POST", [
        "instances",
        instanceId,
        "refresh-models",
      ]);
      sync?.instancesChanged();
      applyAction({ type: "instances", instances });
    },
    async ensureThread(botId) {
      const open = access.state().bots.find(({ id }) => id === botId)?.threadId;
      if (!open) dispatch({ type: "newTask", botId });
      const threadId = await access.resolveThreadId(botId, open);
      if (!threadId) throw new Error("The thread could not be created.");
      return threadId;
    },
    selectThread: (reference) => selectThread(access, reference),
    revealThread: (reference) => revealThread(access, reference),
    state: state.published,
    subscribe: state.subscribe,
    start() {
      const started = startStoreSync(access);
      sync = started;
      const stops = [started.stop, startBackgroundTasks(access, state.subscribe, started.refreshInstances)];
      return () => {
        for (const stop of stops) stop();
      };
    },
  };
}
