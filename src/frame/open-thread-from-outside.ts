import { setAppMode } from "@/lib/app-mode/app-mode";
import { phoneNav } from "@/lib/phone/phone-nav";
import type { Bot } from "@/lib/records/bot";
import type { useStore } from "@/store";
import { refreshBots } from "@/store/refresh-bots";

type Store = ReturnType<typeof useStore>;

/** Opens the thread that a link or a notification refers to. */
export async function openThreadFromOutside(
  store: Store,
  thread: { readonly threadId: string; readonly botId?: string },
): Promise<void> {
  await findBot(store, ({ tasks }) => tasks.some(({ threadId }) => threadId === thread.threadId));
  store.dispatch({ type: "toggleAppSettings", open: false }); // the dialog would cover the thread
  store.revealThread(thread);
  setAppMode("orvane");
  phoneNav.openChat();
}

/** Finds a bot, refreshing the list once if it is missing: another device may have just created the bot or thread. */
export async function findBot({ state }: Store, matches: (bot: Bot) => boolean): Promise<Bot | undefined> {
  if (!state().bots.some(matches)) await refreshBots();
  return state().bots.find(matches);
}
