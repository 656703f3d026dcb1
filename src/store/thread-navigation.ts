import { translate } from "@/lib/language/translate";
import { currentLayoutClass } from "@/lib/layout/layout-class";
import { showNotice } from "@/lib/notices/notices";
import { phoneNav } from "@/lib/phone/phone-nav";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { AppAction } from "./actions";
import { type AppState, ownsThread } from "./app-state";

/** A thread referenced by a link, notification or search result. `botId` may be missing or out of date. */
export interface ThreadReference {
  readonly botId?: string;
  readonly threadId: string;
}

interface Navigator {
  state(): AppState;
  dispatch(action: AppAction): void;
}

/**
 * Opens a thread in whichever bot or group owns it, on a phone too. If the thread is gone, opens the referenced bot.
 */
export function selectThread({ state, dispatch }: Navigator, reference: ThreadReference): void {
  const { threadId } = reference;
  if (currentLayoutClass() === "phone") dispatch({ type: "closePanels" }); // they would cover the thread
  const { bots, groups } = state();
  // An empty id means that the thread is yet to be created, so it would match every bot without threads.
  const isOwner = (candidate: Bot | Group) => threadId !== "" && ownsThread(candidate, threadId);
  const group = groups.find(isOwner);
  if (group) {
    dispatch({ type: "select", id: group.id });
    if (group.threadId !== threadId) dispatch({ type: "switchGroupTask", groupId: group.id, threadId });
    phoneNav.openChat();
    return;
  }
  const owner = bots.find(isOwner);
  const botId = owner?.id ?? reference.botId;
  if (botId === undefined) return;
  // "select" marks the bot's current thread as read, so it must not be dispatched if another thread opens.
  if (!owner || owner.threadId === threadId) dispatch({ type: "select", id: botId });
  if (owner) dispatch({ type: "switchTask", botId, threadId });
  phoneNav.openChat();
}

/** Opens a thread and scrolls the sidebar to it. If the thread is gone, shows a notice and returns false. */
export function revealThread(navigator: Navigator, reference: ThreadReference): boolean {
  const { bots, groups } = navigator.state();
  if ([...groups, ...bots].some((owner) => ownsThread(owner, reference.threadId))) {
    selectThread(navigator, reference);
    navigator.dispatch({ type: "revealThread", threadId: reference.threadId });
    return true;
  }
  const bot = bots.find(({ id }) => id === reference.botId);
  if (bot) selectThread(navigator, reference);
  showNotice({ text: bot ? translate("thread.goneShowing", { name: bot.name }) : translate("thread.gone") });
  return false;
}
