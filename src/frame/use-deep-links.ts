import { ignored } from "@shared/errors/ignored";
import { parseNewThreadLink } from "@shared/links/new-thread-link";
import { useEffect, useEffectEvent } from "react";
import { setAppMode } from "@/lib/app-mode/app-mode";
import { desktopBridge } from "@/lib/bridge/bridge";
import { statusForUser } from "@/lib/computer/status-for-user";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError, showNotice } from "@/lib/notices/notices";
import { phoneNav } from "@/lib/phone/phone-nav";
import type { Bot } from "@/lib/records/bot";
import { parseThreadLink } from "@/lib/references/thread-links";
import { rememberOpenView, useAppStore, useStore } from "@/store";
import { askToConnectThisPc, connectThisPc } from "@/this-pc";
import { type NewThreadSteps, openNewThreadLink, type SharedFolder } from "./open-new-thread-link";
import { openThreadFromOutside, refreshUnless } from "./open-thread-from-outside";

/** A long timeout, because the user may have to confirm the request first. */
const SHARE_FOLDER_TIMEOUT_MS = 10 * 60_000;

/** Handles thread and new-thread deep links from the desktop shell. Other links, such as phone pairing, are ignored. */
export function useDeepLinks(): void {
  const store = useStore();
  const isLoaded = useAppStore(({ hydrated }) => hydrated);
  const followLink = useEffectEvent(async (link: string) => {
    const newThread = parseNewThreadLink(link);
    const thread = parseThreadLink(link);
    if ("botId" in newThread) {
      setAppMode("orvane");
      phoneNav.openChat();
      await openNewThreadLink({ ...newThread, botId: newThread.botId.toLowerCase() }, newThreadSteps(store));
    } else if (thread) {
      await openThreadFromOutside(store, thread);
    }
  });
  // The shell queues links until a listener subscribes, so it is safe to wait for the bots to load.
  useEffect(() => (isLoaded ? desktopBridge()?.onDeepLink?.(followLink) : undefined), [isLoaded]);
}

function newThreadSteps(store: ReturnType<typeof useStore>): NewThreadSteps {
  const { dispatch } = store;
  let isStillHere = rememberOpenView(store);
  const attemptId = crypto.randomUUID();
  return {
    async hasBot(botId) {
      const isListed = () => store.state().bots.some(({ id }) => id === botId);
      await refreshUnless(isListed);
      return isListed();
    },
    selectBot(id) {
      dispatch({ type: "select", id });
      isStillHere = rememberOpenView(store);
    },
    localStatus: async () =>
      (await desktopBridge()
        ?.localComputer?.status()
        .then(statusForUser)
        .catch(ignored("a computer that does not respond cannot be used", null))) ?? null,
    confirmConnect: askToConnectThisPc,
    connect: connectThisPc,
    shareFolder: (botId, folder) =>
      fetchLocalApi<SharedFolder>("/api/local-computer/share-folder", {
        method: "POST",
        json: { botId, folder },
        timeoutMs: SHARE_FOLDER_TIMEOUT_MS,
      }),
    async createThread(botId) {
      const path = `/api/bots/${encodeURIComponent(botId)}/tasks`;
      const { bot } = await fetchLocalApi<{ readonly bot?: Bot }>(path, {
        method: "POST",
        json: {},
        attemptId,
      });
      if (!bot) return null;
      const { name, threadId } = bot;
      if (isStillHere()) {
        dispatch({ type: "taskSwitched", bot });
      } else {
        dispatch({ type: "botPatched", bot });
        const open = { label: "Open", run: () => store.selectThread({ botId, threadId }) };
        showNotice({ text: translate("task.newIn", { name }), action: open });
      }
      return threadId;
    },
    setExecution: (botId, threadId, execution) =>
      dispatch({ type: "updateTask", botId, threadId, patch: { execution } }),
    rename: (botId, threadId, title) => dispatch({ type: "renameTask", botId, threadId, title }),
    notify: (message) => dispatch({ type: "error", message }),
    offerRetry: (error, retry) =>
      showError(error, {
        title: "The link can't start a thread",
        action: { label: translate("common.tryAgain"), run: retry },
        shownMs: Number.POSITIVE_INFINITY,
      }),
  };
}
