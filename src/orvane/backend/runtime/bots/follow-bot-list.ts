import { ignored } from "@shared/errors/ignored";
import { readLastConversation } from "@/lib/conversation/last-conversation";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import { emitBotFrame } from "./bot-events";
import { hasListedBots, loadCurrentThread, refreshBots } from "./load-bots";
import { readActiveProjects, withLocalChanges } from "./projects";
import { refreshChangedAgents } from "./refresh-agent";
import { findBot, listBots } from "./registry";
import { reloadBotSessions } from "./thread-sessions";

const CHECK_EVERY_MS = 60_000;

/**
 * Polls the platform for changes by colleagues, other devices and other windows, which no event reports: changed lists
 * of bots and threads, new messages in the current thread, and changed agents. The threads of the open bot are reloaded
 * each time, because the list of projects does not show that a thread was renamed or deleted. Returns a function that
 * stops the polling.
 */
export function followBotList(): () => void {
  return pollWhileVisible(() => {
    if (hasListedBots() || listBots().length > 0) reloadIfChanged().catch(ignored("the next poll checks again"));
  }, CHECK_EVERY_MS);
}

async function reloadIfChanged(): Promise<void> {
  const listed = withLocalChanges(await readActiveProjects());
  const isSame =
    listed.length === listBots().length &&
    listed.every(({ project_id: id, name }) => findBot(id)?.project.name === name);
  if (!isSame) {
    await refreshBots();
    return;
  }
  refreshChangedAgents(listed);
  const openId = readLastConversation()?.id;
  for (const project of listed) {
    const bot = findBot(project.project_id);
    const isUsed = bot?.project.last_opened_at !== project.last_opened_at;
    const isOpen = project.project_id === openId;
    if (!bot || (!isUsed && !isOpen && bot.project.updated_at === project.updated_at)) continue;
    if (isUsed || isOpen) await reloadBotSessions(bot);
    if (isUsed) await loadCurrentThread(bot).catch(ignored("the known messages stay until the thread is opened"));
    // Apply local changes again: the user may have renamed the bot during these requests.
    bot.project = withLocalChanges(listed).find(({ project_id: id }) => id === project.project_id) ?? project;
    emitBotFrame(bot);
  }
}
