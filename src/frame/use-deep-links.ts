import { parseNewThreadLink } from "@shared/links/new-thread-link";
import { useEffect, useEffectEvent } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import { parseThreadLink } from "@/lib/references/thread-links";
import { useAppStore, useStore } from "@/store";

type Store = ReturnType<typeof useStore>;

const UNKNOWN_BOT = "Orvane IDE asked for a Orvane project this account can't see in Orvane Zoravar.";
const NO_THIS_PC = "This PC threads need Orvane Zoravar on this computer.";

/** Follows the links that the window is given from outside. Those for a phone, like a pairing, mean nothing here. */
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
    onFollowed();
  });
  // Links wait in the window until somebody listens.
  useEffect(() => (isLoaded ? desktopBridge()?.onDeepLink?.(follow) : undefined), [isLoaded]);
}

/** The thread would work in a folder of this computer, which no window offers to bots: its bot opens and says so. */
async function openForNewThread(store: Store, botId: string): Promise<void> {
  const bot = await findBot(store, ({ id }) => id === botId);
  if (bot) store.dispatch({ type: "select", id: bot.id });
  store.dispatch({ type: "error", message: bot ? NO_THIS_PC : UNKNOWN_BOT });
}

/** Asks the platform before it gives up: another device may have made what is meant a moment ago. */
async function findBot({ state }: Store, isMeant: (bot: Bot) => boolean): Promise<Bot | undefined> {
  if (!state().bots.some(isMeant)) await fetchLocalApi("/api/bots/refresh", { method: "POST" }).catch(() => {});
  return state().bots.find(isMeant);
}
