import { parseNewThreadLink } from "@shared/links/new-thread-link";
import { useEffect, useEffectEvent } from "react";
import { setAppMode } from "@/lib/app-mode/app-mode";
import { desktopBridge } from "@/lib/bridge/bridge";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import { parseThreadLink } from "@/lib/references/thread-links";
import { useAppStore, useStore } from "@/store";

type Store = ReturnType<typeof useStore>;

const UNKNOWN_BOT = "Orvane IDE asked for a Orvane project this account can't see in Orvane Zoravar.";
const NO_THIS_PC = "This PC threads need Orvane Zoravar on this computer.";

/** Handles thread and new-thread deep links from the desktop shell. Other links, such as phone pairing, are ignored. */
export function useDeepLinks(onFollowed: () => void): void {
  const store = useStore();
  const isLoaded = useAppStore(({ hydrated }) => hydrated);
  const follow = useEffectEvent(async (link: string) => {
    const newThread = parseNewThreadLink(link);
    const thread = parseThreadLink(link);
    if ("botId" in newThread) await openForNewThread(store, newThread.botId.toLowerCase());
    else if (thread) {
      await findBot(store, ({ tasks }) => tasks.some(({ threadId }) => threadId === thread.threadId));
      store.revealThread(thread);
    } else return;
    setAppMode("orvane");
    onFollowed();
  });
  // The shell queues links until a listener subscribes, so it is safe to wait for the bots to load.
  useEffect(() => (isLoaded ? desktopBridge()?.onDeepLink?.(follow) : undefined), [isLoaded]);
}

/** New-thread links need a This PC folder, which is not supported here: select the bot and show an error. */
async function openForNewThread(store: Store, botId: string): Promise<void> {
  const bot = await findBot(store, ({ id }) => id === botId);
  if (bot) store.dispatch({ type: "select", id: bot.id });
  store.dispatch({ type: "error", message: bot ? NO_THIS_PC : UNKNOWN_BOT });
}

/** Finds a bot, refreshing the list once if it is missing: another device may have just created the bot or thread. */
async function findBot({ state }: Store, matches: (bot: Bot) => boolean): Promise<Bot | undefined> {
  if (!state().bots.some(matches)) await fetchLocalApi("/api/bots/refresh", { method: "POST" }).catch(() => {});
  return state().bots.find(matches);
}
