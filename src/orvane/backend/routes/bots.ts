import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { optionalText } from "../platform/lenient-fields";
import { jsonResponse } from "../router/responses";
import { preloadLaterRoutes, registerDelete, registerGet, registerPost } from "../router/router";
import { loadBotAgent } from "../runtime/bots/agent";
import { emitBotFrame, setThreadUnread } from "../runtime/bots/bot-events";
import { type BotRecord, botIdOf, findSession } from "../runtime/bots/bot-record";
import { ensureBotsLoaded, loadBot, refreshBots } from "../runtime/bots/load-bots";
import { archiveBot, provisionBot } from "../runtime/bots/projects";
import { findBot, listBots } from "../runtime/bots/registry";
import { noteBotUse, startWarmSessionKeeper } from "../runtime/bots/warm-sessions";
import { restoreCrashCopies } from "../runtime/group-chats/crash-copies";
import { findRoom } from "../runtime/group-chats/group-chat-list";
import { refreshAllRooms, serializeAllRooms } from "../runtime/group-chats/manage-group-chats";
import { resumeRounds, takeOverRounds } from "../runtime/group-chats/resume-rounds";
import { resumeGroupChatSends } from "../runtime/group-chats/send-to-group-chat";
import { readBotPrefs } from "../runtime/preferences/bot-preferences";
import { serializeBot } from "../runtime/serialize/serialize-bot";
import { teamNames } from "../runtime/teams/teams";
import { openThread } from "../runtime/threads/open-thread";
import { onOtherTabClosed } from "../runtime/turns/send/other-tabs";
import { resumeSends, resumeSendsToNewBots, takeOverSends } from "../runtime/turns/send/resume-sends";
import { startTurnEngine } from "../runtime/turns/start-turn-engine";
import { pullClientState } from "../sync/page-sync";

const newBot = z.object({ name: optionalText, title: optionalText, description: optionalText });

/** The time after which the first screen, which needs this list, has usually loaded the rest of its data. */
const FIRST_SCREEN_MS = 1000;

const AGENT_LOADS_LATER = "the bot is shown without its instructions until they load";

export function registerBotRoutes(): void {
  startWarmSessionKeeper(listBots);
  startTurnEngine();
  onOtherTabClosed(() => takeOverSends().then(takeOverRounds));

  registerGet("/api/bots", async ({ url }) => {
    await Promise.all([ensureBotsLoaded(true), restoreCrashCopies()]);
    const opened = botFromOpenQuery(url.searchParams);
    if (opened) await openActiveThread(opened);
    resumeSends();
    void resumeSendsToNewBots();
    void resumeGroupChatSends();
    resumeRounds();
    preloadLaterRoutes(FIRST_SCREEN_MS);
    const bots = listBots().map(serializeBot);
    return jsonResponse({
      bots,
      groups: serializeAllRooms(),
      sections: teamNames(),
      computerControl: {},
      botQueuedMessages: {},
    });
  });

  registerPost("/api/bots/refresh", async () => {
    await pullClientState();
    const bots = await refreshBots();
    await refreshAllRooms();
    return jsonResponse({ ok: true, bots: bots.length });
  });

  registerPost("/api/bots", async ({ body, attempt }) => {
    const bot = await provisionBot(newBot.parse(await body()), attempt);
    await loadBotAgent(bot).catch(ignored(AGENT_LOADS_LATER));
    emitBotFrame(bot);
    return jsonResponse({ bot: serializeBot(bot) }, 201);
  });

  registerGet("/api/bots/:id", async ({ params }) => {
    const bot = await loadBot(params.id);
    noteBotUse(bot);
    await loadBotAgent(bot).catch(ignored(AGENT_LOADS_LATER));
    return jsonResponse({ bot: serializeBot(bot) });
  });

  registerDelete("/api/bots/:id", async ({ params }) => {
    await archiveBot(await loadBot(params.id));
    return jsonResponse({ ok: true });
  });

  registerPost("/api/bots/:id/read", async ({ params, body }) => {
    const bot = await loadBot(params.id);
    const { threadId } = await body();
    const seen = typeof threadId === "string" ? threadId : bot.activeThreadId;
    if (seen) setThreadUnread(bot, seen, false);
    return jsonResponse({ bot: serializeBot(bot) });
  });
}

/**
 * The bot that the UI is about to show (`?open=`); undefined if it shows a room. Also activates the thread given in
 * `?thread=`.
 */
function botFromOpenQuery(query: URLSearchParams): BotRecord | undefined {
  const openId = query.get("open") ?? "";
  const named = findBot(openId);
  const isShown = named && !readBotPrefs(botIdOf(named)).hidden;
  if (!isShown) return findRoom(openId) ? undefined : listBots()[0];
  const threadId = query.get("thread");
  if (threadId && findSession(named, threadId)) named.activeThreadId = threadId;
  return named;
}

/** Opens the bot's active thread, waiting only if no rows are cached. Otherwise newer rows arrive later as frames. */
async function openActiveThread(bot: BotRecord): Promise<void> {
  noteBotUse(bot);
  const { activeThreadId } = bot;
  if (!activeThreadId) return;
  const opening = openThread(bot, activeThreadId);
  if (!bot.messages.has(activeThreadId)) await opening;
}
