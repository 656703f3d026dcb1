import { reasonOf } from "@shared/problems/reason";
import { HttpError } from "../../router/responses";
import { loadThreadHistory, needsReading } from "../history/thread-history";
import { loadBotAgent } from "./agent";
import { emitBotFrame, notifyBotRemoved } from "./announce";
import { restoreBootCache, scheduleBootCacheSave } from "./boot-cache";
import { type BotRecord, createBotRecord } from "./bot-record";
import { type CloudProject, timeOf } from "./platform-records";
import { readActiveProjects, withLocalChanges } from "./projects";
import { findBot, listBots, requireBot, setBots } from "./registry";
import { reloadBotSessions } from "./thread-sessions";
import { withWorkers } from "./with-workers";

type Bots = readonly BotRecord[];

/** When lists and threads that could not be read are tried again. */
const RETRIES_AFTER_MS = [15_000, 60_000, 300_000];

/** The load that made the bots known. */
let load: Promise<Bots> | undefined;
/** Reading the platform behind the bots of the last visit, which stand in until that has worked once. */
let firstReading: Promise<void> | undefined;
let readingsBegun = 0;
let newestTaken = 0;
let isPrefetching = false;
/** Why the threads of a bot could not be listed at the last attempt. */
const unlisted = new WeakMap<BotRecord, string>();

/**
 * The person's bots, loaded once for everybody who asks; `force` reads the platform anew. Until the platform has
 * answered for the first time, the bots of the last visit are there at once, and what is new follows as frames.
 */
export function ensureBotsLoaded(force = false): Promise<Bots> {
  if (load && !force) return load;
  const current = startLoad();
  load ??= current;
  current.catch(() => {
    if (load === current) load = undefined;
  });
  return current;
}

/** The bot, or the failure that a route answers with. One that is newer than the last visit is waited for. */
export async function loadBot(botId: string): Promise<BotRecord> {
  await ensureBotsLoaded();
  if (!findBot(botId)) await firstReading;
  return requireBot(botId);
}

/**
 * Takes over the platform's active projects with their sessions as the person's bots, and reads what the bots' current
 * threads lack. Fails when the projects cannot be read, and changes nothing then.
 */
export async function loadBotsFromCloud(): Promise<Bots> {
  readingsBegun += 1;
  const number = readingsBegun;
  const projects = await readActiveProjects();
  const loaded = new Map(projects.map((project) => [project.project_id, recordFor(project)]));
  await Promise.all([...loaded.values()].map(listThreads));

  if (number < newestTaken) return listBots();
  newestTaken = number;

  // Bots may have been made, renamed or archived while the lists travelled.
  const current = newestFirst(withLocalChanges(projects));
  const listed = current.flatMap(({ project_id: id }) => findBot(id) ?? loaded.get(id) ?? []);
  const gone = listBots().filter((bot) => !listed.includes(bot));
  setBots(listed);
  for (const bot of gone) notifyBotRemoved(bot);

  await readCurrentThreads(listed);
  scheduleBootCacheSave();
  prefetchAgents();
  return listBots();
}

/** Reads everything anew and tells the interface. Fails with the reason when a list could not be read. */
export async function refreshBots(): Promise<Bots> {
  const bots = await loadBotsFromCloud();
  await announceBots(bots);
  const failed = bots.find((bot) => unlisted.has(bot));
  if (failed) throw new HttpError(`Couldn't list the threads of ${failed.project.name}: ${unlisted.get(failed)}`, 502);
  return bots;
}

/** Tells the interface of all these bots, one at a time, so that it stays quick meanwhile. */
export async function announceBots(bots: Bots): Promise<void> {
  for (const bot of bots) {
    emitBotFrame(bot);
    await new Promise((resolve) => setTimeout(resolve));
  }
}

async function startLoad(): Promise<Bots> {
  await restoreBootCache();
  const areBotsOld = newestTaken === 0 && listBots().length > 0;
  if (!areBotsOld) return loadBotsFromCloud();
  readBehindOldBots();
  return listBots();
}

function readBehindOldBots(tries = 0): void {
  if (newestTaken > 0) return;
  firstReading ??= loadBotsFromCloud()
    .then(announceBots)
    .catch((problem) => {
      console.warn("[orvane bots] refresh after cache restore failed:", problem);
      retryLater(tries, readBehindOldBots);
    })
    .finally(() => {
      firstReading = undefined;
    });
}

async function listThreads(bot: BotRecord): Promise<void> {
  try {
    await reloadBotSessions(bot);
    unlisted.delete(bot);
  } catch (problem) {
    unlisted.set(bot, reasonOf(problem));
  }
}

function recordFor(project: CloudProject): BotRecord {
  const known = findBot(project.project_id);
  if (!known) return createBotRecord(project);
  known.project = project;
  return known;
}

function newestFirst(projects: readonly CloudProject[]): readonly CloudProject[] {
  const openedAt = (project: CloudProject) => timeOf(project.last_opened_at, project.updated_at) ?? 0;
  return projects.toSorted((one, other) => openedAt(other) - openedAt(one));
}

async function readCurrentThreads(bots: Bots, tries = 0): Promise<void> {
  await withWorkers(bots, async (bot) => {
    const { activeThreadId } = bot;
    if (activeThreadId && needsReading(bot, activeThreadId)) await loadThreadHistory(bot, activeThreadId);
  });
  const lacking = bots.filter((bot) => unlisted.has(bot) || bot.unreadable.has(bot.activeThreadId ?? ""));
  if (lacking.length > 0) retryLater(tries, (next) => readAgain(lacking, next));
}

async function readAgain(bots: Bots, tries: number): Promise<void> {
  const isListed = (bot: BotRecord) => listBots().includes(bot);
  await withWorkers(bots.filter(isListed), listThreads);
  await readCurrentThreads(bots.filter(isListed), tries);
  await announceBots(bots.filter(isListed));
}

function retryLater(tries: number, retry: (tries: number) => unknown): void {
  const pause = RETRIES_AFTER_MS[tries];
  if (pause) setTimeout(() => retry(tries + 1), pause);
}

/** Agents say what a bot is for. Nothing waits for them. */
function prefetchAgents(): void {
  if (isPrefetching) return;
  isPrefetching = true;
  const unknown = listBots().filter(({ agent }) => !agent);
  withWorkers(unknown, (bot) => loadBotAgent(bot).then(() => emitBotFrame(bot))).finally(() => {
    isPrefetching = false;
  });
}
