import { currentConversation, saveLastConversation } from "@/lib/conversation/last-conversation";
import { translate } from "@/lib/language/translate";
import { forgetSharedOperations } from "@/lib/local-api/use-action";
import { closeAllNotices, showNotice } from "@/lib/notices/notices";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { ChatMessage } from "@/lib/records/message";
import type { RoutineRun } from "@/lib/records/routine";
import { isUnseenFailure } from "@/lib/routines/run-status";
import { onBeforeSignOut } from "@/lib/session/identity";
import { threadTitle } from "@/lib/threads/thread-title";
import { isErrorRow } from "@/lib/turn-errors/error-row";
import { openThreadId, ownsThread } from "./app-state";
import type { StoreAccess } from "./effects/effect";
import { markOpenThreadRead, refreshThread } from "./effects/read-state";

const MASCOT_MOTION_MS = 2000;
const INSTANCES_FOCUS_MIN_MS = 3000;
/** How long a platform that does not respond can delay the sign-out. Unsaved texts are kept for the next sign-in. */
const SIGN_OUT_WAIT_MS = 10_000;
const USER_INPUT = ["pointermove", "pointerdown", "keydown"];

/**
 * Starts the store's automatic tasks. They end avatar animations, refresh the open conversation and persist it for the
 * next start. They also save settings before the page is hidden or signed out, and refresh the engines on window focus.
 */
export function startBackgroundTasks(
  store: StoreAccess,
  subscribe: (listener: () => void) => () => void,
  refreshInstances: () => Promise<unknown>,
): () => void {
  const { state, applyAction: apply, dispatch, botSettings } = store;
  let motionTimer: ReturnType<typeof setTimeout> | undefined;
  let motionNonce: number | undefined;
  let lastSaved = "";
  let lastUpdatedAt: number | undefined;
  let shown: Bot | Group | undefined;
  /** The state that `markShownFailures` checked last. It does nothing until this state changes. */
  let checked: { readonly runs?: readonly RoutineRun[]; readonly messages?: readonly ChatMessage[] } = {};
  /** The ids of the runs that `markShownFailures` has marked as seen. */
  const seenRuns = new Set<string>();
  let refreshedAt = Number.NEGATIVE_INFINITY;

  function endMotion(): void {
    const nonce = state().mascotMotion?.nonce;
    if (nonce === undefined || nonce === motionNonce) return;
    motionNonce = nonce;
    clearTimeout(motionTimer);
    motionTimer = setTimeout(() => apply({ type: "mascotMotionEnded", nonce }), MASCOT_MOTION_MS);
  }

  /**
   * Refreshes a thread when it is opened, and again after another device has used it. No event reports that use while
   * the bot's computer sleeps.
   */
  function followConversation(): void {
    const conversation = currentConversation(state());
    if (!conversation) return;
    const { id, threadId } = conversation;
    const bot = state().bots.find((candidate) => candidate.id === id);
    const updatedAt = bot?.tasks.find((task) => task.threadId === threadId)?.updatedAt;
    const name = `${id} ${threadId}`;
    const isOpened = name !== lastSaved;
    if (!isOpened && (updatedAt === lastUpdatedAt || bot?.busy)) return;
    lastSaved = name;
    lastUpdatedAt = updatedAt;
    if (isOpened) saveLastConversation(conversation);
    if (threadId) void refreshThread(threadId);
  }

  /**
   * Marks the thread that opens in place of a deleted one as read. If the thread was deleted in another window or on
   * another device, tells the user why another one is open.
   */
  function followReplacedThread(): void {
    const { bots, groups, selectedId, deletedHere } = state();
    const owner = [...bots, ...groups].find(({ id }) => id === selectedId);
    const before = shown;
    shown = owner;
    if (!owner || !before?.threadId || [...bots, ...groups].some((other) => ownsThread(other, before.threadId))) return;
    markOpenThreadRead(store);
    if (before.id !== owner.id || deletedHere[before.threadId]) return;
    const next = owner.tasks.find(({ threadId }) => threadId === owner.threadId);
    showNotice({
      text: next ? translate("thread.goneShowing", { name: threadTitle(next) }) : translate("thread.gone"),
    });
  }

  /**
   * Marks failed runs as seen if the open thread's last turn shows their error. An earlier error may be out of view,
   * because a thread opens at its end. A run stays unseen if its computer did not start, because it has no message in
   * the thread. Call this only on user input, because the user may be away while the window is open.
   */
  function markShownFailures(): void {
    const { routineRuns: runs, bots } = state();
    const threadId = openThreadId(state());
    const messages = bots.find((bot) => bot.threadId === threadId)?.messages;
    if (!messages || (runs === checked.runs && messages === checked.messages)) return;
    checked = { runs, messages };
    const lastTurn = messages.slice(messages.findLastIndex(({ role }) => role === "user") + 1);
    const isShown = ({ scheduledFor }: RoutineRun) =>
      lastTurn.some((message) => message.at >= scheduledFor && isErrorRow(message));
    for (const run of runs) {
      if (run.threadId !== threadId || !isUnseenFailure(run) || seenRuns.has(run.id) || !isShown(run)) continue;
      seenRuns.add(run.id);
      dispatch({ type: "markRoutineRunSeen", runId: run.id });
    }
  }

  function refreshOnFocus(): void {
    if (Date.now() - refreshedAt < INSTANCES_FOCUS_MIN_MS) return;
    refreshedAt = Date.now();
    void refreshInstances();
  }

  function saveSettings(): void {
    void botSettings.flushAll();
  }

  function followVisibility(): void {
    if (document.visibilityState === "hidden") saveSettings();
    else markOpenThreadRead(store);
  }

  const unsubscribe = subscribe(() => {
    endMotion();
    followConversation();
    followReplacedThread();
  });
  const removeSignOutStep = onBeforeSignOut(async (isRejected) => {
    if (!isRejected) {
      await Promise.race([botSettings.flushAll(), new Promise((resolve) => setTimeout(resolve, SIGN_OUT_WAIT_MS))]);
    }
    closeAllNotices();
    forgetSharedOperations();
  });
  window.addEventListener("focus", refreshOnFocus);
  for (const type of USER_INPUT) window.addEventListener(type, markShownFailures, { passive: true });
  document.addEventListener("visibilitychange", followVisibility);
  window.addEventListener("beforeunload", saveSettings); // when a reload hides the page, it is too late for a request
  return () => {
    clearTimeout(motionTimer);
    unsubscribe();
    removeSignOutStep();
    window.removeEventListener("focus", refreshOnFocus);
    for (const type of USER_INPUT) window.removeEventListener(type, markShownFailures);
    document.removeEventListener("visibilitychange", followVisibility);
    window.removeEventListener("beforeunload", saveSettings);
  };
}
