import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { identityRestored, refreshAccounts } from "@/lib/session/identity";
import { HttpError } from "../../router/responses";
import { forEachConcurrently } from "../for-each-concurrently";
import { refreshThreadHistory } from "../history/thread-history";
import { loadBotAgent } from "./agent";
import { restoreBootCache, scheduleBootCacheSave } from "./boot-cache";
import { emitBotFrame, notifyBotRemoved, notifySessionsLoaded } from "./bot-events";
import { type BotRecord, botIdOf } from "./bot-record";
import { type CloudProject, firstValidTime } from "./platform-records";
import { readActiveProjects, withLocalChanges } from "./projects";
import { refreshChangedAgents } from "./refresh-agent";
import { botRecordFor, findBot, findBotByThread, listBots, requireBot, setBots } from "./registry";
import { showUnsentTextOfBot } from "./rescue-text";
import { reloadBotSessions } from "./thread-sessions";

type Bots = readonly BotRecord[];

/** Delays before each retry of a list, history or agent that failed to load. */
const RETRIES_AFTER_MS = [15_000, 60_000, 300_000];

/** The initial load, shared by all callers of `ensureBotsLoaded`. */
let load: Promise<Bots> | undefined;
/** The in-flight first load from the platform, while bots from the boot cache are shown in its place. */
let firstCloudLoad: Promise<void> | undefined;
let loadsStarted = 0;
let lastAppliedLoad = 0;
let isPrefetching = false;
/** The error message for each bot whose last thread list request failed. */
const listErrors = new WeakMap<BotRecord, string>();

/**
 * Loads the user's bots once; `force` reloads them. Until the first platform load succeeds, this returns the bots from
 * the boot cache immediately and emits updates as frames.
 */
export function ensureBotsLoaded(force = false): Promise<Bots> {
  if (load && !force) return load;
  const current = loadCachedBotsFirst();
  load ??= current;
  current.catch(() => {
    if (load === current) load = undefined;
  });
  return current;
}

/** Returns the bot or throws a 404. If the bot is not in the boot cache, waits for the first platform load. */
export async function loadBot(botId: string): Promise<BotRecord> {
  await ensureBotsLoaded();
  if (!findBot(botId)) await firstCloudLoad;
  return requireBot(botId);
}

/**
 * Returns the bot that has the thread, if any. Waits for the first platform load if the boot cache lacks the thread.
 */
export async function loadBotOfThread(threadId: string): Promise<BotRecord | undefined> {
  await identityRestored(); // the worker may name a thread before the page knows its user
  if (!findBotByThread(threadId)) await ensureBotsLoaded();
  if (!findBotByThread(threadId)) await firstCloudLoad;
  return findBotByThread(threadId);
}

/**
 * Replaces the registry with the platform's active projects and their sessions, then loads each bot's active thread if
 * stale. If the projects cannot be fetched, throws and changes nothing.
 */
export async function loadBotsFromCloud(): Promise<Bots> {
  loadsStarted += 1;
  const number = loadsStarted;
  const projects = withLocalChanges(await readActiveProjects());
  refreshChangedAgents(projects);
  const loaded = new Map(projects.map((project) => [project.project_id, botRecordFor(project)]));
  // If bots are gone, the user may have joined or left a team.
  const areBotsGone = listBots().some((bot) => !loaded.has(botIdOf(bot)));
  await Promise.all([
    areBotsGone && refreshAccounts().catch(ignored("the next start loads them")),
    ...[...loaded.values()].map(loadThreadList),
  ]);

  if (number < lastAppliedLoad) return listBots();
  lastAppliedLoad = number;

  // Bots may have been created, renamed or archived while the requests were in flight.
  const current = newestFirst(withLocalChanges(projects));
  const listed = current.flatMap(({ project_id: id }) => findBot(id) ?? loaded.get(id) ?? []);
  const before = listBots();
  setBots(listed);
  for (const bot of before.filter((known) => !listed.includes(known))) {
    showUnsentTextOfBot(bot);
    notifyBotRemoved(bot);
  }
  for (const bot of listed) if (!before.includes(bot) && !listErrors.has(bot)) notifySessionsLoaded(bot);

  await loadCurrentThreads(listed);
  scheduleBootCacheSave();
  prefetchAgents();
  return listBots();
}

/** Whether the platform has listed the account's bots since the page loaded. There may be none. */
export function hasListedBots(): boolean {
  return lastAppliedLoad > 0;
}

/** Reloads all bots and emits them to the UI. Throws if any list failed to load. */
export async function refreshBots(): Promise<Bots> {
  const bots = await loadBotsFromCloud();
  await emitBotFrames(bots);
  const failed = bots.find((bot) => listErrors.has(bot));
  if (failed)
    throw new HttpError(`Couldn't list the threads of ${failed.project.name}: ${listErrors.get(failed)}`, 502);
  return bots;
}

/** Emits a frame for each bot, yielding between frames to keep the UI responsive. */
export async function emitBotFrames(bots: Bots): Promise<void> {
  for (const bot of bots) {
    emitBotFrame(bot);
    await new Promise((resolve) => setTimeout(resolve));
  }
}

async function loadCachedBotsFirst(): Promise<Bots> {
  await restoreBootCache();
  const areBotsCached = lastAppliedLoad === 0 && listBots().length > 0;
  if (!areBotsCached) return loadBotsFromCloud();
  refreshCachedBots();
  return listBots();
}

function refreshCachedBots(tries = 0): void {
  if (lastAppliedLoad > 0) return;
  firstCloudLoad ??= loadBotsFromCloud()
    .then(emitBotFrames)
    .catch((error) => {
      console.warn("[orvane bots] refresh after cache restore failed:", error);
      retryLater(tries, refreshCachedBots);
    })
    .finally(() => {
      firstCloudLoad = undefined;
    });
}

/** Loads the messages of the bot's active thread if they may be stale. */
export async function loadCurrentThread(bot: BotRecord): Promise<void> {
  const { activeThreadId } = bot;
  if (activeThreadId) await refreshThreadHistory(bot, activeThreadId);
}

async function loadThreadList(bot: BotRecord): Promise<void> {
  try {
    await reloadBotSessions(bot);
    listErrors.delete(bot);
  } catch (error) {
    listErrors.set(bot, reasonOf(error));
  }
}

function newestFirst(projects: readonly CloudProject[]): readonly CloudProject[] {
  const openedAt = (project: CloudProject) => firstValidTime(project.last_opened_at, project.updated_at) ?? 0;
  return projects.toSorted((one, other) => openedAt(other) - openedAt(one));
}

async function loadCurrentThreads(bots: Bots, tries = 0): Promise<void> {
  await forEachConcurrently(bots, loadCurrentThread);
  const lacking = bots.filter((bot) => listErrors.has(bot) || bot.unreadable.has(bot.activeThreadId ?? ""));
  if (lacking.length > 0) retryLater(tries, (next) => reloadThreads(lacking, next));
}

async function reloadThreads(bots: Bots, tries: number): Promise<void> {
  const isListed = (bot: BotRecord) => listBots().includes(bot);
  await forEachConcurrently(bots.filter(isListed), loadThreadList);
  await loadCurrentThreads(bots.filter(isListed), tries);
  await emitBotFrames(bots.filter(isListed));
}

function retryLater(tries: number, retry: (tries: number) => unknown): void {
  const pause = RETRIES_AFTER_MS[tries];
  if (pause) setTimeout(() => retry(tries + 1), pause);
}

/** Loads agents in the background, because bots' titles and descriptions derive from them. */
function prefetchAgents(tries = 0): void {
  if (isPrefetching) return;
  isPrefetching = true;
  const unknownBots = () => listBots().filter(({ agent }) => !agent);
  forEachConcurrently(unknownBots(), (bot) => loadBotAgent(bot).then(() => emitBotFrame(bot))).finally(() => {
    isPrefetching = false;
    if (unknownBots().length > 0) retryLater(tries, prefetchAgents);
  });
}
